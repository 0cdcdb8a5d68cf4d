#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "platform/mfc/Containers.h"
#include "platform/text/CString.h"

// Wirelux keeps encrypted lines to broker gateways and servers. A line's kind is a service number of the communication
// settings: 1000 + site for a gateway. All may be called from any thread, once the module is loaded.

constexpr int c_gatewayKindBase = 1000;

// A client certificate. Paths may be relative to the installation; a missing file means none.
struct SecureConnectParams {
    int32_t type = 0;  // without effect: every line is encrypted
    char name[256] = {};
    char certificate[256] = {};
    char key[256] = {};
    char password[256] = {};
};

struct ChannelStatus {
    static constexpr int32_t c_lost = 2;
    static constexpr int32_t c_takenOver = 4;  // by another login

    // Either comes once, and the handle is dead from then on: a line that was taken over is not also told as lost.
    int32_t handle;
    int32_t status;
    int32_t kind;
};

struct ConnectInfo {
    CString name;
    CString address;
    int port = 0;
};

using ChannelStatusCallback = int (*)(const ChannelStatus*);  // on a thread of Wirelux

// "Wirelux.ChannelManager"
class IChannelManager {
public:
    // Without an address the selected site, then the others, 5 s each; with "host:port" or a site's name only that
    // site of the kind. 0: no line, and GetLastErrorText says why.
    virtual int CreateChannel(int kind, const char* address, const SecureConnectParams* client) = 0;
    virtual void DestroyChannel(int handle) = 0;    // tells no status; waits end, receivers hear it
    virtual CString GetMacAddress(int handle) = 0;  // "00-1A-2B-3C-4D-5E"
    virtual void SetStatusCallback(ChannelStatusCallback callback) = 0;     // adds one
    virtual void RemoveStatusCallback(ChannelStatusCallback callback) = 0;  // waits while it runs on another thread
    virtual std::vector<ConnectInfo> GetConnectInfos(int kind) = 0;         // the selected site first
    virtual bool Redirect(int handle, const char* address) = 0;  // new lines of its kind try "host:port" first
    virtual int OpenChannel(int kind, const char* address, const SecureConnectParams* client, int) = 0;  // as Create
    virtual void NotifyClosing() = 0;  // waits end at once, new lines and sends fail, no status any more
    // CreateChannel that ends, with 0, as soon as `giveUp` says so. That is asked on the calling thread.
    virtual int CreateChannelUnless(int kind, const char* address, const SecureConnectParams* client,
                                    const std::function<bool()>& giveUp) = 0;

protected:
    ~IChannelManager() = default;
};

// Called on the line's thread, which must not be kept waiting.
class IChannelReceiver {
public:
    virtual void OnFrame(uint32_t number, const char* bytes, int length) = 0;  // the answer, then the pushes
    virtual void OnLost(int handle) = 0;  // once for all its numbers, however the line ended

protected:
    ~IChannelReceiver() = default;
};

// "Wirelux.Channels"
class IChannels {
public:
    static constexpr int c_answered = 0;
    static constexpr int c_notSent = -1;     // nothing left this machine
    static constexpr int c_unanswered = -2;  // sent, and what came of it is not known

    virtual int SendAndWait(int handle, const char* bytes, int length, int milliseconds, char** answer,
                            int* answerLength) = 0;
    virtual void FreeAnswer(int handle, char* answer) = 0;
    virtual CString GetLastErrorText(int handle) = 0;  // of the calling thread's last failure
    virtual uint32_t NextSerial(int handle) = 0;       // 1, 2, 3 ... over all lines
    virtual bool Authenticate(int handle, const char* user, const char* password) = 0;
    // The frame's number; 0: nothing left. The receiver, if any, hears of that number until Forget or OnLost.
    virtual uint32_t Send(int handle, const char* bytes, int length, IChannelReceiver* receiver) = 0;
    // Waits for a call of a receiver that runs on the line's thread: hold no lock that a receiver takes.
    virtual void Forget(int handle, uint32_t number) = 0;

protected:
    ~IChannels() = default;
};

using DownloadProgress = void (*)(int percent, double bytes, int failed);

// "Wirelux.HttpManager"
class IHttpManager {
public:
    virtual int CreateTask() = 0;
    virtual void Download(int task, const CStringArray& addresses, const char* file, DownloadProgress progress) = 0;
    virtual void CancelTask(int task) = 0;
    virtual void ReleaseTask(int task) = 0;

protected:
    ~IHttpManager() = default;
};
