#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <vector>

#include "app/MainWnd.h"

class IInterface {
public:
    virtual IInterface* QueryInterface() = 0;  // null: no further interfaces are offered
    virtual int AddRef() = 0;
    virtual int Release() = 0;

protected:
    virtual ~IInterface() = default;
};

// Counts its holders; the last one to release it deletes it.
class CInterface : public virtual IInterface {
public:
    IInterface* QueryInterface() override { return nullptr; }
    int AddRef() override { return ++m_count; }
    int Release() override {
        const int left = --m_count;
        if (left == 0)
            delete this;
        return left;
    }

private:
    std::atomic<int> m_count{1};
};

// Events by number and who wants to hear of them.
class INotifyMng : public virtual IInterface {
public:
    virtual void RemoveListenerFromEvent(HWND listener, int event) = 0;
    virtual void RemoveListener(HWND listener) = 0;
    virtual void RemoveCallbackFromEvent(IVQNotify* listener, int event) = 0;
    virtual void RemoveCallback(IVQNotify* listener) = 0;
    // Both answer the event's place in the list. A listener that is there keeps its first parameter.
    virtual int AddListener(HWND listener, int event, int parameter) = 0;
    virtual int AddCallback(IVQNotify* listener, int event, int parameter) = 0;
    virtual int FireEvent(int event, LPARAM value) = 0;  // how many were told
    virtual int GetEventCount() = 0;
};

// From any thread. Callbacks run on the firing thread under the lock: a callback that was removed is not running any
// more. It may itself add and remove listeners.
class CNotifyMng : public CInterface, public INotifyMng {
public:
    static constexpr UINT NOTIFY_MESSAGE = WM_FRAME_NOTIFY;  // to windows: wParam parameter, lParam value

    IInterface* QueryInterface() override { return CInterface::QueryInterface(); }
    int AddRef() override { return CInterface::AddRef(); }
    int Release() override { return CInterface::Release(); }

    void RemoveListenerFromEvent(HWND listener, int event) override { Remove({listener, nullptr}, &event); }
    void RemoveListener(HWND listener) override { Remove({listener, nullptr}, nullptr); }
    void RemoveCallbackFromEvent(IVQNotify* listener, int event) override { Remove({nullptr, listener}, &event); }
    void RemoveCallback(IVQNotify* listener) override { Remove({nullptr, listener}, nullptr); }
    int AddListener(HWND listener, int event, int parameter) override {
        return Add({listener, nullptr}, event, parameter);
    }
    int AddCallback(IVQNotify* listener, int event, int parameter) override {
        return Add({nullptr, listener}, event, parameter);
    }
    int FireEvent(int event, LPARAM value) override;
    int GetEventCount() override;

private:
    struct Target {
        HWND window;
        IVQNotify* callback;
        bool operator==(const Target&) const = default;
    };
    struct Handle {
        Target target;
        int parameter;
        unsigned number;  // in the order of registration
    };
    struct Event {
        int id;
        std::vector<Handle> handles;
    };

    int Add(Target target, int event, int parameter);
    void Remove(Target target, const int* event);  // null: from all
    const Handle* Next(int event, unsigned after, unsigned before) const;

    std::recursive_mutex m_lock;
    std::vector<Event> m_events;
    unsigned m_nextNumber = 1;
};
