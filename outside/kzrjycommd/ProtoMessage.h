#pragma once

#include <cstdint>

// The exports of "KZRJyCommd.dll", which builds and reads gateway messages. Callers look them up by name:
//     GetProcAddress<decltype(hjcpm_push_back_proto_unit)>(module, "hjcpm_push_back_proto_unit")
//
// A message, little-endian: u32 whole length; seven header values, i32; u16 number of units; for each unit u8 type,
// u8 length of the name, the name, u32 length, the bytes.

constexpr int c_protoHeaderCount = 7;
constexpr int c_protoTextUnit = 1;
constexpr int c_protoBinaryUnit = 3;

struct ProtoMessage;

#pragma GCC visibility push(default)
extern "C" {
ProtoMessage* hjcpm_create_pm();
void hjcpm_destroy_pm(ProtoMessage* message);

// 0: done. Else hjc_get_last_error says why not.
int hjcpm_set_header_value(ProtoMessage* message, int index, int32_t value);
int hjcpm_get_header_value(ProtoMessage* message, int index, int32_t* value);
int hjcpm_push_back_proto_unit(ProtoMessage* message, int type, const char* name, const char* bytes, int length);
int hjcpm_parse_proto_mesg(ProtoMessage* message, const char* bytes, int length);  // a failure leaves it empty

// Called twice. Without a buffer it sets and answers the length; negative: nothing there. With a buffer of *length
// bytes, positive: copied (also for a unit without bytes). Names are compared exactly and the first one counts.
int hjcpm_get_proto_unit(ProtoMessage* message, const char* name, char* buffer, int* length);
int hjcpm_compose(ProtoMessage* message, char* buffer, int* length);

const char* hjc_get_last_error();  // of the calling thread
}
#pragma GCC visibility pop
