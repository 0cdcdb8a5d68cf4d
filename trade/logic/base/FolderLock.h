#pragma once

#include <memory>
#include <string>

// Only the process that holds an account's folder reads and writes the baskets and tasks in it: two would each send
// what the other has sent. Take it before loading, and keep it as long as what was loaded. For the UI thread.
class CFolderLock {
public:
    // Shared within the process; it ends with its last holder, or with the process. Null: another process has it, or
    // the folder cannot be made.
    static std::shared_ptr<CFolderLock> Take(const std::string& folder);

    CFolderLock(const CFolderLock&) = delete;
    ~CFolderLock();

private:
    explicit CFolderLock(int descriptor) : m_descriptor(descriptor) {}

    const int m_descriptor;
};
