/*
 * Makes Ed25519 keys, signs files with the private key and checks signatures against the public
 * key of the installation. SignFile and IsSigned must build the same message, which is the file's
 * name, a line feed and the content; a change to one without the other makes every signature fail.
 * Keys and signatures pass through ToHex and FromHex on their way to and from disk.
 */
#include "update/files/Signature.h"

#include <cryptopp/donna.h>
#include <cryptopp/sha.h>
#include <unistd.h>

#include <array>
#include <charconv>

#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/text/Gbk.h"
#include "update/files/Places.h"

namespace update {
namespace {

using Key = std::array<unsigned char, 32>;
using Signature = std::array<unsigned char, 64>;

const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}

template <size_t Size>
std::string ToHex(const std::array<unsigned char, Size>& bytes) {
    static constexpr char c_digits[] = "0123456789abcdef";
    std::string text;
    for (const unsigned char byte : bytes)
        text += {c_digits[byte >> 4], c_digits[byte & 15]};
    return text;
}

// Needs exactly two digits for each byte, so 64 for a key and 128 for a signature. After a failure
// `bytes` may be partly overwritten.
template <size_t Size>
bool FromHex(std::string_view hex, std::array<unsigned char, Size>& bytes) {
    hex = text::Trim(hex);
    if (hex.size() != 2 * Size)
        return false;
    for (size_t i = 0; i < Size; ++i) {
        const char* const pair = hex.data() + 2 * i;
        // from_chars stops at the first character that is no hex digit: for "4g" it ends at pair +
        // 1, and the text is refused.
        if (std::from_chars(pair, pair + 2, bytes[i], 16).ptr != pair + 2)
            return false;
    }
    return true;
}

Key PublicKeyOf(const Key& secret) {
    Key key;
    CryptoPP::Donna::ed25519_publickey(key.data(), secret.data());
    return key;
}

}  // namespace

std::string Sha256(std::string_view content) {
    std::array<unsigned char, CryptoPP::SHA256::DIGESTSIZE> digest;
    CryptoPP::SHA256().CalculateDigest(digest.data(), Bytes(content), content.size());
    return ToHex(digest);
}

bool MakeKeys(const std::string& privateFile, const std::string& publicFile) {
    Key secret;
    if (!files::Exists(privateFile) &&
        (getentropy(secret.data(), secret.size()) != 0 || !files::Write(privateFile, ToHex(secret), true)))
        return false;
    // The secret is read back from the file, new or kept, so that the public key belongs to what
    // is stored there.
    return FromHex(files::Read(privateFile), secret) && files::Write(publicFile, ToHex(PublicKeyOf(secret)));
}

bool SignFile(const std::string& file, const std::string& privateFile) {
    Key secret;
    std::string content;
    if (!FromHex(files::Read(privateFile), secret) || !files::Read(file, content))
        return false;
    // The name goes in without its folder, so IsSigned must be given the bare name as well.
    const std::string message = paths::FileName(file) + "\n" + content;
    Signature signature;
    CryptoPP::Donna::ed25519_sign(Bytes(message), message.size(), secret.data(), PublicKeyOf(secret).data(),
                                  signature.data());
    return files::Write(file + ".sig", ToHex(signature));
}

bool IsSigned(const std::string& name, const std::string& content, const std::string& signature) {
    Key key;
    Signature bytes;
    const std::string message = name + "\n" + content;
    return FromHex(files::Read(c_publicKey), key) && FromHex(signature, bytes) &&
           CryptoPP::Donna::ed25519_sign_open(Bytes(message), message.size(), key.data(), bytes.data()) == 0;
}

}  // namespace update
