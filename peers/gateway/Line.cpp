#include "peers/gateway/Line.h"

#include <openssl/err.h>
#include <openssl/ssl.h>

#include "peers/gateway/Certificate.h"
#include "peers/gateway/Message.h"

namespace peers {

constexpr size_t c_headSize = 8, c_longestFrame = 16 << 20;
constexpr int c_takenOver = 4;
constexpr int c_lingering = 2000;  // milliseconds

// OpenSSL works on memory here, so that the connection's waiting bytes and its faults serve as for all servers.
Line::Line(Loop& loop, int socket, Faults& faults)
    : FrameConnection(loop, socket, faults), m_ssl(SSL_new(Certificate::OfThisRun().Context())) {
    SSL_set_bio(m_ssl, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
    SSL_set_accept_state(m_ssl);
}

Line::~Line() {
    SSL_free(m_ssl);
}

void Line::OnData(std::string_view bytes) {
    if (m_isTakenOver)
        return;
    BIO_write(SSL_get_rbio(m_ssl), bytes.data(), static_cast<int>(bytes.size()));
    ERR_clear_error();
    char plain[16384];
    int size;
    while ((size = SSL_read(m_ssl, plain, sizeof plain)) > 0)
        m_held.append(plain, static_cast<size_t>(size));
    const bool isOver = SSL_get_error(m_ssl, size) != SSL_ERROR_WANT_READ;
    Flush();
    ReadFrames();
    if (isOver)
        Close();
}

void Line::ReadFrames() {
    while (IsOpen() && !m_isTakenOver && m_held.size() >= c_headSize) {
        const size_t length = LittleAt(m_held, 0, 4);
        if (length > c_longestFrame)
            return Close();
        if (m_held.size() < c_headSize + length)
            return;
        const Frame frame{0, LittleAt(m_held, 4, 4), m_held.substr(c_headSize, length)};
        m_held.erase(0, c_headSize + length);
        if (frame.request == 0)
            Push(0, "");
        else
            OnFrame(frame);
    }
}

// There is no checksum to spoil: a damaged frame says that it is longer than any may be.
std::string Line::Packed(const Frame& frame, bool damaged) const {
    return Little(damaged ? c_longestFrame + 1 : frame.body.size(), 4) + Little(frame.request, 4) + frame.body;
}

void Line::Emit(std::string_view bytes) {
    if (m_isTakenOver || !IsOpen())
        return;
    SSL_write(m_ssl, bytes.data(), static_cast<int>(bytes.size()));
    Flush();
}

void Line::Flush() {
    char bytes[16384];
    for (int size; (size = BIO_read(SSL_get_wbio(m_ssl), bytes, sizeof bytes)) > 0;)
        Send({bytes, static_cast<size_t>(size)});
}

// Closing a socket with unread bytes resets it, and the status could be lost: the client gets time to hang up first.
void Line::TakeOver() {
    Push(0, Little(c_takenOver, 4));
    m_isTakenOver = true;
    m_loop.After(c_lingering, [weak = weak_from_this()] {
        if (const auto self = weak.lock())
            self->Close();
    });
}

}  // namespace peers
