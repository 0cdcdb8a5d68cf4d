#pragma once

#include "platform/text/CString.h"

// The installation's folders, with a separator at the end; the same for every module.
CString GetModuleFilePath();   // the running program
CString GetModuleFileTitle();  // its file name
CString GetModulePath();       // the installation folder

enum FolderKind {
    FOLDER_CONFIG = 0,       // system/lmrconfig/
    FOLDER_SKIN = 1,         // skin/
    FOLDER_SETTING = 2,      // system/lmrsetting/
    FOLDER_BLOCK = 3,        // bin/Block/
    FOLDER_DATA = 4,         // bin/lmrdata/
    FOLDER_SOURCE_DATA = 5,  // bin/SourceData/
    FOLDER_SUPPORT = 6,      // public/supportmodule/
    FOLDER_USER = 7,         // User/
    FOLDER_SYSTEM = 8,       // system/
    FOLDER_BIN = 9,          // bin/
    FOLDER_PUBLIC = 10,      // public/
};
CString GetFolderByKind(int kind);  // empty for other kinds

bool EnsureFileExists(const char* path);  // made empty, with its folders

// Only below the installation folder, and never through a link. True when the folder does not exist afterwards.
bool DeleteFolderTree(const char* path);
