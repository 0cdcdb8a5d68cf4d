#pragma once

class CWnd;

// Watches for messages of the service while the program runs: service "Utilane.MessageCenter".
class IMessageCenter {
public:
    virtual void Start(CWnd* owner) = 0;
    virtual void Stop() = 0;

protected:
    ~IMessageCenter() = default;
};
