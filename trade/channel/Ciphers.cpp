#include "trade/channel/Ciphers.h"

#include <cryptopp/blowfish.h>
#include <cryptopp/des.h>

#include <algorithm>
#include <array>
#include <stdexcept>

#include "platform/text/Convert.h"

namespace {

using CryptoPP::byte;

constexpr int c_blockBytes = 8;
constexpr int c_mostKeyBytes = 56;
constexpr int c_leastKeyBytes = CryptoPP::Blowfish::MIN_KEYLENGTH;
constexpr byte c_tailMask = 0x5A;  // the servers have the same

using Block = std::array<byte, c_blockBytes>;

Block DesDecrypt(const Block& key, const byte* block) {
    Block result;
    CryptoPP::DES::Decryption(key.data(), key.size()).ProcessBlock(block, result.data());
    return result;
}

}  // namespace

std::string GbkToUtf8(const char* gbk) {
    return gbk ? text::GbkToUtf8(gbk) : std::string();
}

CString WideToGbk(const std::u16string& wide) {
    return CString(text::Utf16ToGbk(wide));
}

CString DesEncryptText(const CString& text, const CString& key) {
    std::string plain = text.Str();
    plain.resize(2 * c_blockBytes, ' ');
    const auto* first = reinterpret_cast<const byte*>(plain.data());
    Block firstKey = {};
    key.Str().copy(reinterpret_cast<char*>(&firstKey[1]), c_blockBytes - 1);

    const Block y = DesDecrypt(DesDecrypt(firstKey, first), first + c_blockBytes);
    const Block z = DesDecrypt(y, first);
    CString digits;
    for (int i = 0; i < c_blockBytes; ++i)
        digits.AppendFormat("%02X%02X", z[i], y[i]);
    return digits;
}

struct CQxBlowFish::Cipher : CryptoPP::Blowfish::Encryption {};

CQxBlowFish::CQxBlowFish(const void* key, int length) : m_cipher(std::make_unique<Cipher>()) {
    if (!key || length <= 0)
        throw std::invalid_argument("Incorrect key length");
    std::string bytes(static_cast<const char*>(key), std::min(length, c_mostKeyBytes));
    // The library refuses very short keys. A key is used round and round, so twice the key is the same key.
    while (bytes.size() < c_leastKeyBytes)
        bytes += bytes;
    m_cipher->SetKey(reinterpret_cast<const byte*>(bytes.data()), bytes.size());
}

CQxBlowFish::~CQxBlowFish() = default;

void CQxBlowFish::Encrypt(void* output, const void* input, int length) const {
    auto* to = static_cast<byte*>(output);
    const auto* from = static_cast<const byte*>(input);
    const int tail = length % c_blockBytes;
    int at = 0;
    for (; at < length - tail; at += c_blockBytes)
        m_cipher->ProcessBlock(from + at, to + at);
    for (; at < length; ++at)
        to[at] = from[at] ^ byte(tail + c_tailMask);
}
