#pragma once

#include <string>
#include <vector>

#include "update/files/Manifest.h"

struct RELEASE_PARAM {
    CString releaseDir, sourceDir, version, autorun;
    int updateType = UPDATE_TYPE_ASK;
    int zipThreshold = 0;  // kilobytes from which a file is compressed
    CString extension;
    std::vector<CString> scripts, deletions, filters;
    CString date;
    CString keyFile;  // the private key
};

struct ReturnResult {
    int code;  // 1: success
    CString message;
};

// Fills a release folder with what the clients download.
class RENEWKIT_API UpdateReleaseBase {
public:
    void init();
    void uninit() {}
    void setReleaseParam(const RELEASE_PARAM& param) { m_param = param; }
    void getReleaseParam(RELEASE_PARAM& param) const { param = m_param; }
    ReturnResult doRelease();

private:
    void ReadConfig();
    void SaveConfig() const;
    const char* CheckParam() const;  // what is wrong; null: nothing
    void PrepairFiles(const std::string& folder);
    bool ShouldFilter(const std::string& path) const;
    const char* StageFile(FileEntry& entry) const;
    bool WriteXml() const;
    bool CopyDir() const;
    bool writeFlagFile() const;
    std::string Staging() const { return m_param.releaseDir.Str() + "/_release_temp_dir_/"; }

    RELEASE_PARAM m_param;
    std::vector<FileEntry> m_files;
};
