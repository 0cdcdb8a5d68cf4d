#pragma once

#include <functional>

#include "update/files/Manifest.h"
#include "update/install/FileExchange.h"

// Puts the downloaded version in place, or leaves the old one as it was. Goes on where an earlier run was broken off.
class RENEWKIT_API CPatchInstaller {
public:
    enum Status { c_text = 1, c_percent, c_error };  // with a text, a number and a text
    using Notify = std::function<void(Status, LPARAM)>;

    explicit CPatchInstaller(Notify notify) : m_notify(std::move(notify)) {}

    static bool HasWork();
    void Install();
    bool IsDone() const { return m_isDone; }
    int GetStep() const { return m_step; }
    const std::string& GetAutorun() const { return m_manifest.autorun; }

private:
    bool LoadManifest();
    bool CollectFiles();
    bool InstallFiles();
    bool InstallManifest();
    void RunScripts();
    void RollBack();
    void Tell(Status status, const CString& text) { m_notify(status, reinterpret_cast<LPARAM>(text.GetString())); }
    bool Refuse(const std::string& path, const CString& reason);

    const Notify m_notify;
    std::string m_manifestFile;
    update::Manifest m_manifest;
    std::vector<std::string> m_files;
    int m_step = 0;
    bool m_isDone = false;
};
