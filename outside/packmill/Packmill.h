#pragma once

// "Packmill.dll" reads and writes the rows of gateway messages: the number of columns, the number of rows, the names of
// the columns, the values row by row, each followed by byte 0x01.

// Stands on the first row. Texts live as long as the reader; outside the rows or columns they are empty.
class IRowReader {
public:
    virtual int ColumnCount() = 0;
    virtual const char* ColumnName(int column) = 0;
    virtual const char* ValueText(int column) = 0;
    virtual void NextRow() = 0;
    virtual int AtEnd() = 0;
    virtual int FindColumn(const char* name) = 0;  // ignores letter case; -1: none
    virtual int ValueInt(int column) = 0;
    virtual char ValueChar(int column) = 0;

protected:
    ~IRowReader() = default;
};

// One row of texts; type, width and scale mean nothing. After End, a length of 0 says that the row was refused: a text
// with byte 0x01, or not as many values as fields.
class IRowPacker {
public:
    virtual void Begin() = 0;
    virtual void AddField(const char* name, char type, int width, int scale) = 0;
    virtual void AddText(const char* value) = 0;
    virtual void End() = 0;
    virtual int Length() = 0;
    virtual const char* Buffer() = 0;

protected:
    ~IRowPacker() = default;
};

class IPackService {
public:
    virtual IRowReader* Unpack(const char* bytes, int length) = 0;  // copies them; null: unreadable or cut short
    virtual void ReleaseUnpacker(IRowReader* reader) = 0;
    virtual IRowPacker* NewPacker(int) = 0;
    virtual void ReleasePacker(IRowPacker* packer) = 0;

protected:
    ~IPackService() = default;
};

// Looked up by name and called with 0. The service lives as long as the module is loaded and serves any thread.
extern "C" __attribute__((visibility("default"))) IPackService* getPackServiceInstance(int);
