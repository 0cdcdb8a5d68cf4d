#pragma once

// Texts by number or name within a section ("system", "quote", "trade"); a null section searches all.
// Answers -1 when absent, else the size needed with the terminating zero; a smaller buffer stays untouched.
class IQXStringTable {
public:
    virtual int GetStringByName(const char* name, char* buffer, unsigned size, const char* section) = 0;
    virtual int GetString(int id, char* buffer, unsigned size, const char* section) = 0;

protected:
    ~IQXStringTable() = default;
};
