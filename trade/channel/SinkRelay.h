#pragma once

#include <memory>

class IFeedoraSink;
class IQXDSEngine;

// Registers with the data-source engine in a sink's place, so that the sink is called on the UI thread only.
// A member of the sink. What still waits when it is unregistered is dropped.
class CSinkRelay {
public:
    enum Content {
        Answers,  // all of them, in order
        Quotes,   // of the waiting rows of a code only the newest
    };

    CSinkRelay(IFeedoraSink& sink, Content content);
    CSinkRelay(const CSinkRelay&) = delete;
    ~CSinkRelay();

    int Register(const char* name);  // the handle for SendRequest; 0 without the engine. Again: the same handle.
    void Unregister();               // also from inside the sink's own call
    int Handle() const { return m_handle; }
    IQXDSEngine* Engine() const { return m_engine; }  // there while Handle is not 0

private:
    class Inbox;

    IFeedoraSink& m_sink;
    const Content m_content;
    IQXDSEngine* m_engine = nullptr;
    int m_handle = 0;
    std::shared_ptr<Inbox> m_inbox;
};
