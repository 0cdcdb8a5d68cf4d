#pragma once

#include <atomic>
#include <condition_variable>
#include <map>
#include <mutex>

#include "marketdata/reference/ServiceRequest.h"
#include "outside/sharedon/tests/StandIn.h"

// The two web services of the reference and user data: answers each path with the JSON set for it as "data", and
// without one with HTTP 404 and no JSON. While one lives, the library asks it.
class ReferenceService {
public:
    ReferenceService() { replaceServiceAddresses(m_server.Address("/r"), m_server.Address("/s")); }
    ~ReferenceService() { replaceServiceAddresses("", ""); }

    std::string address() const { return m_server.Address("/r"); }
    void set(const std::string& path, const std::string& data) {
        reply(path, R"({"code":0,"msg":"","data":)" + data + "}");
    }
    void refuse(const std::string& path, const std::string& text) {
        reply(path, R"({"code":7,"msg":")" + text + "\"}");
    }
    void reply(const std::string& path, const std::string& text, const std::string& head = "200 OK") {
        std::lock_guard lock(m_mutex);
        m_replies[path] = {.body = text, .head = head};
    }
    void hold(bool on, const std::string& only = "") {  // requests wait; be it those of one path
        std::lock_guard lock(m_mutex);
        m_held = on;
        m_heldPath = only;
        m_changed.notify_all();
    }
    std::atomic<bool> trickles = false;  // answers come byte by byte
    int count(const std::string& path) {
        std::lock_guard lock(m_mutex);
        return static_cast<int>(m_requests.count(path));
    }
    // The body of the request of this path with this number, from 0. Waits five seconds for it.
    std::string body(const std::string& path, int number = 0) {
        std::unique_lock lock(m_mutex);
        m_changed.wait_for(lock, std::chrono::seconds(5), [&] { return int(m_requests.count(path)) > number; });
        auto found = m_requests.lower_bound(path);
        for (; number > 0 && found != m_requests.end(); --number)
            ++found;
        return found != m_requests.end() && found->first == path ? found->second : "none";
    }

private:
    StandInWebServer::Answer answer(const WebRequest& request) {
        const std::string path = request.path.substr(3);
        std::unique_lock lock(m_mutex);
        m_requests.emplace(path, request.body);
        m_changed.notify_all();
        m_changed.wait_for(lock, std::chrono::seconds(5),
                           [&] { return !m_held || (!m_heldPath.empty() && m_heldPath != path); });
        const auto found = m_replies.find(path);
        if (found == m_replies.end())
            return {"<html>", "404 Not Found"};
        StandInWebServer::Answer answer = found->second;
        answer.trickles = trickles;
        return answer;
    }

    std::mutex m_mutex;
    std::condition_variable m_changed;
    std::map<std::string, StandInWebServer::Answer> m_replies;
    std::multimap<std::string, std::string> m_requests;  // bodies by path, in the order of arrival
    bool m_held = false;
    std::string m_heldPath;
    StandInWebServer m_server{[this](const WebRequest& request) { return answer(request); }};
};
