#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "platform/text/CString.h"

struct ProtoMessage;

// What the seven header values of a gateway message mean.
enum ProtoHeader {
    ProtoHeader_Function = 0,
    ProtoHeader_Value1 = 1,
    ProtoHeader_Value2 = 2,
    ProtoHeader_Value3 = 3,
    ProtoHeader_Error = 4,
    ProtoHeader_Station = 5,
    ProtoHeader_Serial = 6,
};

// One gateway message, built or read by the packet builder. Without that library nothing succeeds and all is empty.
class CProtoMsg {
public:
    CProtoMsg();
    CProtoMsg(const CProtoMsg&) = delete;
    ~CProtoMsg();

    void Reset();

    bool SetHeaderValue(int index, int32_t value);
    bool PushUnit(int type, const char* name, std::string_view bytes);
    bool PushText(const char* name, std::string_view text);
    std::string Compose();  // empty, too, when a value or unit was refused: half a request must not leave

    bool Parse(std::string_view bytes);
    int32_t GetHeaderValue(int index);
    std::string GetUnit(const char* name);  // empty when absent
    CString GetText(const char* name) { return GetUnit(name).c_str(); }
    CString GetJrid() { return GetText("jrid"); }

    static CString GetLastErrorText();

private:
    bool Note(bool done);

    ProtoMessage* m_message = nullptr;
    bool m_spoiled = false;
};
