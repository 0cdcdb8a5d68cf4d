#pragma once

// Service "Settara.SettingsFiles". For the main window's thread.
class ISettingsFiles {
public:
    virtual void SaveChanged() = 0;  // of every settings object; costs nothing while nothing is changed

protected:
    ~ISettingsFiles() = default;
};
