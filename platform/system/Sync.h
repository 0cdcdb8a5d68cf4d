#pragma once

#include <memory>
#include <mutex>

#include "platform/Types.h"
#include "platform/system/Wait.h"

// Events, mutexes and waiting for one of several. A handle is a number in a table: a closed one is harmless.
inline constexpr DWORD WAIT_OBJECT_0 = 0;
inline constexpr DWORD WAIT_TIMEOUT = 258;
inline constexpr DWORD WAIT_FAILED = 0xFFFFFFFF;

inline constexpr DWORD ERROR_SUCCESS = 0;
inline constexpr DWORD ERROR_FILE_NOT_FOUND = 2;
inline constexpr DWORD ERROR_PATH_NOT_FOUND = 3;
inline constexpr DWORD ERROR_ACCESS_DENIED = 5;
inline constexpr DWORD ERROR_INVALID_HANDLE = 6;
inline constexpr DWORD ERROR_INVALID_PARAMETER = 87;
inline constexpr DWORD ERROR_ALREADY_EXISTS = 183;
DWORD GetLastError();  // of the calling thread
void SetLastError(DWORD error);

// A manual event stays set until reset; any other lets one waiting thread pass.
HANDLE CreateEvent(const void* security, BOOL manual, BOOL set, LPCTSTR name = nullptr);  // names are not shared
BOOL SetEvent(HANDLE event);
BOOL ResetEvent(HANDLE event);

// Recursive. With a name GetLastError tells ERROR_ALREADY_EXISTS while another process (or this one) has one of that
// name; it is ended by the last CloseHandle or the end of its processes. Owning it is a matter of this process.
HANDLE CreateMutex(const void* security, BOOL owned, LPCTSTR name = nullptr);
BOOL ReleaseMutex(HANDLE mutex);

BOOL CloseHandle(HANDLE handle);
DWORD WaitForSingleObject(HANDLE handle, DWORD milliseconds);
// WAIT_OBJECT_0 + the first one that is ready, or WAIT_OBJECT_0 when all are and all were asked for.
DWORD WaitForMultipleObjects(DWORD count, const HANDLE* handles, BOOL all, DWORD milliseconds);

class CSyncObject {
public:
    explicit CSyncObject(HANDLE handle) : m_hObject(handle) {}
    ~CSyncObject() { CloseHandle(m_hObject); }
    CSyncObject(const CSyncObject&) = delete;
    CSyncObject& operator=(const CSyncObject&) = delete;

    operator HANDLE() const { return m_hObject; }
    BOOL Lock(DWORD milliseconds = INFINITE) { return WaitForSingleObject(m_hObject, milliseconds) == WAIT_OBJECT_0; }

    HANDLE m_hObject;
};

class CEvent : public CSyncObject {
public:
    explicit CEvent(BOOL set = FALSE, BOOL manual = FALSE) : CSyncObject(CreateEvent(nullptr, manual, set)) {}
    BOOL SetEvent() { return ::SetEvent(m_hObject); }
    BOOL ResetEvent() { return ::ResetEvent(m_hObject); }
    BOOL Unlock() { return TRUE; }
};

class CMutex : public CSyncObject {
public:
    explicit CMutex(BOOL owned = FALSE, LPCTSTR name = nullptr) : CSyncObject(CreateMutex(nullptr, owned, name)) {}
    BOOL Unlock() { return ReleaseMutex(m_hObject); }
};

// For short sections that never wait or call out: a thread blocked here serves no messages.
class CCriticalSection {
public:
    BOOL Lock() { return m_mutex.lock(), TRUE; }
    BOOL TryLock() { return m_mutex.try_lock(); }
    BOOL Unlock() { return m_mutex.unlock(), TRUE; }
    void lock() { m_mutex.lock(); }  // for std::lock_guard
    bool try_lock() { return m_mutex.try_lock(); }
    void unlock() { m_mutex.unlock(); }

private:
    std::recursive_mutex m_mutex;
};

// Holds any of the above for a scope.
template <class Object>
class CSingleLock {
public:
    explicit CSingleLock(Object* object, BOOL lock = FALSE) : m_object(object) {
        if (lock)
            Lock();
    }
    ~CSingleLock() { Unlock(); }
    CSingleLock(const CSingleLock&) = delete;
    CSingleLock& operator=(const CSingleLock&) = delete;

    BOOL Lock() { return m_locked = m_object->Lock(); }
    BOOL Unlock() {
        if (m_locked)
            m_object->Unlock();
        m_locked = FALSE;
        return TRUE;
    }
    BOOL IsLocked() const { return m_locked; }

private:
    Object* m_object;
    BOOL m_locked = FALSE;
};

namespace waits {

// What a handle stands for. Other files of this layer derive from it (threads, processes).
class Object {
public:
    virtual ~Object() = default;
    virtual bool IsReady() const = 0;  // for the calling thread; called under the lock of all objects
    virtual void Take() {}             // the wait succeeded
};

HANDLE Open(std::shared_ptr<Object> object);
std::shared_ptr<Object> Find(HANDLE handle);
// Changes an object under the lock of all objects and wakes those that wait for it.
void Change(const Object& object, const std::function<void()>& change);

}  // namespace waits
