#pragma once

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <set>
#include <vector>

#include "outside/wirelux/Line.h"
#include "outside/wirelux/SiteBook.h"
#include "outside/wirelux/Wirelux.h"

// All lines by their handles, which are never used twice. Made on the thread that owns the settings.
class CChannelManager final : public IChannelManager, public IChannels {
public:
    ~CChannelManager() { End(); }
    void End();  // NotifyClosing, and waits for the lines' threads

    int CreateChannel(int kind, const char* address, const SecureConnectParams* client) override;
    void DestroyChannel(int handle) override;
    CString GetMacAddress(int handle) override;
    void SetStatusCallback(ChannelStatusCallback callback) override;
    void RemoveStatusCallback(ChannelStatusCallback callback) override;
    std::vector<ConnectInfo> GetConnectInfos(int kind) override { return m_sites.Sites(kind); }
    bool Redirect(int handle, const char* address) override;
    int OpenChannel(int kind, const char* address, const SecureConnectParams* client, int) override;
    void NotifyClosing() override;
    int CreateChannelUnless(int kind, const char* address, const SecureConnectParams* client,
                            const std::function<bool()>& giveUp) override;

    int SendAndWait(int handle, const char* bytes, int length, int milliseconds, char** answer,
                    int* answerLength) override;
    void FreeAnswer(int, char* answer) override { delete[] answer; }
    CString GetLastErrorText(int handle) override;
    uint32_t NextSerial(int) override { return ++m_lastSerial; }
    bool Authenticate(int handle, const char* user, const char* password) override;
    uint32_t Send(int handle, const char* bytes, int length, IChannelReceiver* receiver) override;
    void Forget(int handle, uint32_t number) override;

private:
    int AddLine(int kind, std::unique_ptr<CSecureSocket> socket);
    std::shared_ptr<CLine> Find(int handle);
    int Ask(int handle, const char* bytes, int length, int milliseconds, std::string& answer);
    void TellStatus(const ChannelStatus& status);

    CSiteBook m_sites;
    std::atomic<bool> m_closing = false;
    std::atomic<uint32_t> m_lastSerial = 0;

    std::recursive_mutex m_telling;  // held while a callback runs; taken before m_lock
    std::mutex m_lock;               // of the members below
    std::vector<ChannelStatusCallback> m_callbacks;
    std::map<int, std::shared_ptr<CLine>> m_lines;
    std::set<int> m_destroyed;  // still among the lines while their threads run, so that Forget can wait
    int m_lastHandle = 0;
};
