#pragma once

#include "update/files/Manifest.h"
#include "update/transfer/Connection.h"

// Brings a manifest, and the files of it that the installation lacks, into a work folder.
class CUpdateList {
public:
    enum Mode { c_program, c_configuration };
    using Percent = std::function<void(int)>;

    explicit CUpdateList(Mode mode);

    bool LoadList(CConnection& connection, const UP_SERVER_CFG& server);
    bool DownloadFiles(CConnection& connection, const Percent& tell = {});
    std::vector<FileEntry> GetDownloadFiles() const;
    const CString& GetError() const { return m_error; }
    const CString& GetObstacle() const { return m_obstacle; }  // what the user can do something about; empty: nothing

private:
    bool IsAcceptable(const update::Manifest& manifest) const;
    bool MayBegin(const update::Version& version);
    bool KeepManifest(const std::string& text, const std::string& signature);
    bool DownloadFile(CConnection& connection, const FileEntry& entry, const CConnection::Progress& progress);
    bool Keep(const std::string& path, std::string_view content);
    bool Fail(const std::string& error);

    const Mode m_mode;
    const std::string m_workFolder, m_serverFolder;
    UP_SERVER_CFG m_server;
    std::vector<FileEntry> m_changed;  // what the release has and the installation has not
    CString m_error, m_obstacle;
};
