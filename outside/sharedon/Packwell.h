#pragma once

// Compressed texts: 4 bytes little-endian text length, 4 zero bytes, one zlib stream. Results are 0 on success.
// Texts that come out are `new char[length + 1]` and end with a zero; the caller frees them with delete[].
class CPackwell {
public:
    CPackwell();
    ~CPackwell();
    static CPackwell& GetInstance();

    int Load();  // non-zero: available
    int FileDecompressToStrEx(const char* file, char** text, int* length);
    int StrCompressToFile(const char* text, const char* file);
    int StrCompressToStr(const char* text, char** data, int* length);
    int StrDeCompressToStr(const char* data, int dataLength, char** text, int* length);
    void Release();
};
