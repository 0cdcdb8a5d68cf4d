#pragma once

class CString;

// Service "Settara.SettingsFiles". For the main window's thread.
class ISettingsFiles {
public:
    virtual void SaveChanged() = 0;  // of every settings object; costs nothing while nothing is changed
    virtual void TakeUpAccount(const CString& account) = 0;  // after its login: from now on the settings are its own

protected:
    ~ISettingsFiles() = default;
};
