/*
 * Hands out numbered lines to servers and passes logins, requests and status news through them.
 * Creating a channel tries the sites of its kind in turn until a socket connects, and AddLine then
 * gives that socket a handle. Requests look the line up with Find and use it after m_lock is
 * released, so a slow server does not hold up other handles. Status news comes back on the line's
 * own thread through TellStatus. Closing is final: once m_closing is set, no line is added and no
 * round of status callbacks begins.
 */
#include "outside/wirelux/ChannelManager.h"

#include <algorithm>
#include <cstring>

#include "outside/packmill/PackRow.h"
#include "outside/wirelux/Log.h"
#include "platform/text/Wipe.h"

namespace {

constexpr char c_cannotConnect[] = "服务器连接失败！";
constexpr char c_noLine[] = "连接未建立！";
constexpr char c_lineBroken[] = "连接已断开！";
constexpr char c_timedOut[] = "请求超时！";
constexpr char c_loginRefused[] = "登录被拒绝！";

constexpr int c_loginPatience = 15000;  // milliseconds

// Of the login and of its answer.
struct LoginHeader {
    uint16_t type = 269;
    uint8_t serial = 0;
    uint8_t bodyMark = 0;
    int32_t family = 3;
    char reserved[8] = {};
    int16_t descriptor = 0;  // minus the length of the row; in the answer the result
    uint16_t flags = 4;
};
static_assert(sizeof(LoginHeader) == 20);

// Kept per thread, so one caller's failure does not replace the text that another is about to
// read. Success leaves the old text in place.
thread_local const char* t_error = "";

template <class Result>
Result Fail(const char* text, Result result) {
    t_error = text;
    return result;
}

// An answer shorter than the 20 bytes of the header counts as a refusal. Whatever follows the
// header is not looked at.
bool AcceptsLogin(const std::string& answer) {
    LoginHeader header;
    if (answer.size() < sizeof header)
        return false;
    std::memcpy(&header, answer.data(), sizeof header);
    return header.type == LoginHeader().type && header.descriptor == 0;
}

}  // namespace

int CChannelManager::CreateChannel(int kind, const char* address, const SecureConnectParams* client) {
    return CreateChannelUnless(kind, address, client, [] { return false; });
}

int CChannelManager::CreateChannelUnless(int kind, const char* address, const SecureConnectParams* client,
                                         const std::function<bool()>& giveUp) {
    // Reads m_closing without the lock, which is enough for an early way out; AddLine decides
    // again under the lock.
    const auto isOver = [&] { return m_closing || giveUp(); };
    if (isOver() || !CSecureSocket::HasTrustedServers())
        return Fail(c_cannotConnect, 0);
    const std::vector<ConnectInfo> sites = m_sites.SitesToTry(kind, address ? address : "");
    if (sites.empty())
        wireluxLog.Error("no such site of kind %d", kind);
    for (const ConnectInfo& site : sites) {
        if (std::unique_ptr<CSecureSocket> socket = CSecureSocket::Connect(site, client, isOver))
            return AddLine(kind, std::move(socket));
    }
    return Fail(c_cannotConnect, 0);
}

int CChannelManager::OpenChannel(int kind, const char* address, const SecureConnectParams* client, int) {
    return CreateChannel(kind, address, client);
}

int CChannelManager::AddLine(int kind, std::unique_ptr<CSecureSocket> socket) {
    const int heartbeat = m_sites.Heartbeat(kind);
    const std::lock_guard lock(m_lock);
    // Connecting can outlast NotifyClosing. As that sets the flag under the same lock, a new line
    // is either refused here or already in the map when the lines are closed.
    if (m_closing)
        return Fail(c_cannotConnect, 0);
    // Destroying a line joins its thread, and that thread may be waiting for m_lock in TellStatus.
    // So only finished lines are dropped here, and the handle leaves m_destroyed in the same step.
    std::erase_if(m_lines,
                  [this](const auto& line) { return line.second->IsFinished() && m_destroyed.erase(line.first); });
    const int handle = ++m_lastHandle;
    m_lines[handle] = std::make_shared<CLine>(handle, kind, heartbeat, std::move(socket),
                                              [this](const ChannelStatus& status) { TellStatus(status); });
    return handle;
}

std::shared_ptr<CLine> CChannelManager::Find(int handle) {
    const std::lock_guard lock(m_lock);
    const auto line = m_lines.find(handle);
    return line == m_lines.end() ? nullptr : line->second;
}

// The line stays in the map, so Find still returns it, while the entry in m_destroyed silences its
// status news.
void CChannelManager::DestroyChannel(int handle) {
    const std::lock_guard lock(m_lock);
    if (const auto line = m_lines.find(handle); line != m_lines.end()) {
        line->second->Close();
        m_destroyed.insert(handle);
    }
}

void CChannelManager::NotifyClosing() {
    const std::lock_guard lock(m_lock);
    m_closing = true;
    for (const auto& [handle, line] : m_lines)
        line->Close();
}

void CChannelManager::End() {
    NotifyClosing();
    std::unique_lock lock(m_lock);
    // Joins work on a copy without the lock, because a line's thread may need m_lock in TellStatus
    // before it can end.
    const auto lines = m_lines;
    lock.unlock();
    for (const auto& [handle, line] : lines)
        line->Join();
}

CString CChannelManager::GetMacAddress(int handle) {
    const std::shared_ptr<CLine> line = Find(handle);
    return line && !line->MacAddress().IsEmpty() ? line->MacAddress() : FirstMacAddress();
}

bool CChannelManager::Redirect(int handle, const char* address) {
    const std::shared_ptr<CLine> line = Find(handle);
    return line && address && m_sites.Redirect(line->Kind(), address);
}

void CChannelManager::SetStatusCallback(ChannelStatusCallback callback) {
    const std::lock_guard lock(m_lock);
    if (callback && std::ranges::count(m_callbacks, callback) == 0)
        m_callbacks.push_back(callback);
}

void CChannelManager::RemoveStatusCallback(ChannelStatusCallback callback) {
    // Waits for a round of callbacks on another thread, so after the return the callback is
    // neither running nor called again. The mutex is recursive, so a callback may remove itself.
    const std::lock_guard telling(m_telling);
    const std::lock_guard lock(m_lock);
    std::erase(m_callbacks, callback);
}

void CChannelManager::TellStatus(const ChannelStatus& status) {
    const std::lock_guard telling(m_telling);
    std::unique_lock lock(m_lock);
    if (m_closing || m_destroyed.contains(status.handle))
        return;
    // The copy lets callbacks run without m_lock, so they can create or destroy channels.
    // m_telling stays held for the whole round.
    const std::vector<ChannelStatusCallback> callbacks = m_callbacks;
    lock.unlock();
    for (const ChannelStatusCallback callback : callbacks)
        callback(&status);
}

int CChannelManager::Ask(int handle, const char* bytes, int length, int milliseconds, std::string& answer) {
    const std::shared_ptr<CLine> line = Find(handle);
    if (!line || !bytes || length <= 0)
        return Fail(c_noLine, c_notSent);
    switch (line->Ask({bytes, size_t(length)}, milliseconds, answer)) {
        case CLine::Outcome::Answered:
            return c_answered;
        // Here the request never began to leave. The two cases below give c_unanswered instead,
        // since the server may have received it.
        case CLine::Outcome::NotSent:
            return Fail(c_noLine, c_notSent);
        case CLine::Outcome::TimedOut:
            return Fail(c_timedOut, c_unanswered);
        default:
            return Fail(c_lineBroken, c_unanswered);
    }
}

int CChannelManager::SendAndWait(int handle, const char* bytes, int length, int milliseconds, char** answer,
                                 int* answerLength) {
    std::string received;
    const int result = Ask(handle, bytes, length, milliseconds, received);
    if (answerLength)
        *answerLength = int(received.size());
    if (answer)
        *answer = nullptr;
    // The extra byte copies the terminating zero and is not counted: an answer of 5 bytes takes 6
    // and reports 5. An empty answer leaves a null pointer even when the result is c_answered.
    if (answer && !received.empty()) {
        *answer = new char[received.size() + 1];
        std::memcpy(*answer, received.c_str(), received.size() + 1);
    }
    return result;
}

CString CChannelManager::GetLastErrorText(int) {
    return t_error;
}

bool CChannelManager::Authenticate(int handle, const char* user, const char* password) {
    std::string packet = PackRow({{"c_login_type", "1"}, {"vc_user", user}, {"vc_user_pw", password}});
    if (packet.empty())
        return Fail(c_loginRefused, false);
    // Built before the header is put in front, so the size is that of the row alone: a row of 60
    // bytes gives -60.
    const LoginHeader header{.serial = uint8_t(NextSerial(handle)), .descriptor = int16_t(-packet.size())};
    packet.insert(0, reinterpret_cast<const char*>(&header), sizeof header);
    std::string answer;
    const int result = Ask(handle, packet.data(), int(packet.size()), c_loginPatience, answer);
    // The packet holds the password, so it is wiped before the result is looked at, whatever that
    // is.
    text::Wipe(packet);
    // When Ask fails it has already set its own text, which stays; only an answer that does not
    // accept the login sets the refusal text.
    return result == c_answered && (AcceptsLogin(answer) || Fail(c_loginRefused, false));
}

uint32_t CChannelManager::Send(int handle, const char* bytes, int length, IChannelReceiver* receiver) {
    const std::shared_ptr<CLine> line = Find(handle);
    // 0 stands for not sent. The call does not wait for an answer.
    const uint32_t number = line && bytes && length > 0 ? line->Send({bytes, size_t(length)}, receiver) : 0;
    return number ? number : Fail(c_noLine, 0u);
}

void CChannelManager::Forget(int handle, uint32_t number) {
    // Runs without m_lock, because the line may first wait for a receiver's callback that itself
    // calls this manager.
    if (const std::shared_ptr<CLine> line = Find(handle))
        line->Forget(number);
}
