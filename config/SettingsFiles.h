#pragma once

class CString;

// Service "Settara.SettingsFiles". For the main window's thread.
class ISettingsFiles {
public:
    virtual void SaveChanged() = 0;  // of every settings object; costs nothing while nothing is changed
    // After its login: from now on the settings are its own. False: they are still another account's, and whoever goes
    // on would change them.
    virtual bool TakeUpAccount(const CString& account) = 0;

protected:
    ~ISettingsFiles() = default;
};
