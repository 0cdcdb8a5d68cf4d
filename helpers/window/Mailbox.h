#pragma once

#include <functional>
#include <memory>

// Brings work from any thread to the thread that made the mailbox, in order. So answers change a diagram's cells
// between two messages of its window, and neither drawing nor the mouse needs a lock.
class CMailbox {
public:
    using Work = std::function<void()>;

    // For other threads to keep: it may outlive the mailbox, and posts nothing then.
    class Address {
    public:
        void Post(Work work) const;

    private:
        friend CMailbox;
        struct Queue;
        std::shared_ptr<Queue> m_queue;
    };

    CMailbox();
    ~CMailbox();
    CMailbox(const CMailbox&) = delete;
    CMailbox& operator=(const CMailbox&) = delete;

    const Address& GetAddress() const { return m_address; }
    void Post(Work work) const { m_address.Post(std::move(work)); }
    // Hands out another address. Work for the one before is dropped, also what is still to come: the window has gone,
    // or newer work begins.
    void Renew();
    void Close();  // as Renew, for good

private:
    class Window;

    void Open();
    void Drop();

    Address m_address;
    std::unique_ptr<Window> m_window;
};
