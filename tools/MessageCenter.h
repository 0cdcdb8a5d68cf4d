#pragma once

class IMainWnd;

// Watches for messages of the service while the program runs: service "Utilane.MessageCenter".
class IMessageCenter {
public:
    virtual void Start(IMainWnd* mainWnd) = 0;
    virtual void Stop() = 0;

protected:
    ~IMessageCenter() = default;
};
