#pragma once

#include <memory>
#include <string>

#include "platform/text/CString.h"

// The texts and ciphers that the logins at the quote servers speak. They protect nothing: the line does.

std::string GbkToUtf8(const char* gbk);  // null is the empty text
CString WideToGbk(const std::u16string& wide);

// 32 hexadecimal digits from the first 16 characters of the text and the first 7 of the key.
CString DesEncryptText(const CString& text, const CString& key);

class CQxBlowFish {
public:
    CQxBlowFish(const void* key, int length);  // throws std::invalid_argument for an empty key
    ~CQxBlowFish();

    // Each block of 8 bytes by itself; the bytes behind the last one are only masked.
    void Encrypt(void* output, const void* input, int length) const;

private:
    struct Cipher;
    std::unique_ptr<Cipher> m_cipher;
};
