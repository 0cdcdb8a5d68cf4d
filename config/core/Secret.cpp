#include "config/core/Secret.h"

#include <cryptopp/aes.h>
#include <cryptopp/filters.h>
#include <cryptopp/gcm.h>
#include <cryptopp/hex.h>
#include <cryptopp/osrng.h>

#include "platform/system/UserStore.h"

using namespace CryptoPP;

namespace {

constexpr char c_mark[] = "sealed:";
constexpr char c_store[] = "Velmora\\Settings";
constexpr size_t c_keySize = 32;
constexpr size_t c_nonceSize = 12;

std::string ToHex(const std::string& bytes) {
    std::string text;
    StringSource(bytes, true, new HexEncoder(new StringSink(text)));
    return text;
}

std::string FromHex(const std::string& text) {
    std::string bytes;
    StringSource(text, true, new HexDecoder(new StringSink(bytes)));
    return bytes;
}

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    AutoSeededRandomPool().GenerateBlock(reinterpret_cast<byte*>(bytes.data()), count);
    return bytes;
}

// Made on first use.
std::string UserKey() {
    std::string key = FromHex(userstore::GetString(c_store, "Key"));
    if (key.size() != c_keySize) {
        key = RandomBytes(c_keySize);
        userstore::SetString(c_store, "Key", ToHex(key));
    }
    return key;
}

template <class Mode>
void Prepare(Mode& mode, const std::string& nonce) {
    const std::string key = UserKey();
    mode.SetKeyWithIV(reinterpret_cast<const byte*>(key.data()), key.size(),
                      reinterpret_cast<const byte*>(nonce.data()), nonce.size());
}

}  // namespace

CString SealSecret(const CString& secret) {
    if (secret.IsEmpty())
        return secret;
    const std::string nonce = RandomBytes(c_nonceSize);
    GCM<AES>::Encryption mode;
    Prepare(mode, nonce);
    std::string sealed;
    StringSource(secret.Str(), true, new AuthenticatedEncryptionFilter(mode, new StringSink(sealed)));
    return c_mark + ToHex(nonce + sealed);
}

CString OpenSecret(const CString& stored) {
    if (!stored.Str().starts_with(c_mark))
        return stored;
    const std::string bytes = FromHex(stored.Str().substr(sizeof c_mark - 1));
    if (bytes.size() < c_nonceSize)
        return "";
    GCM<AES>::Decryption mode;
    Prepare(mode, bytes.substr(0, c_nonceSize));
    std::string secret;
    try {
        StringSource(bytes.substr(c_nonceSize), true, new AuthenticatedDecryptionFilter(mode, new StringSink(secret)));
    } catch (const Exception&) {
        return "";
    }
    return secret;
}
