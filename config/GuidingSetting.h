#pragma once

// Whether the guides of the chip-distribution feature still show. Every change is written at once.
class IGuidingSetting {
public:
    virtual int Save() = 0;
    virtual int IsModified() = 0;
    virtual void Reset() = 0;
    virtual void SetShowCorner(int value) = 0;
    virtual int GetShowCorner() = 0;
    virtual void SetShowGuid(int value) = 0;
    virtual int GetShowGuid() = 0;

protected:
    ~IGuidingSetting() = default;
};
