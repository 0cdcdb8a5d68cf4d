#pragma once

#include <cstdint>

// The exports of "KZRJyCommd.dll", which builds and reads gateway messages. Callers look them up by name:
//     GetProcAddress<decltype(AddProtoUnit)>(module, "AddProtoUnit")
//
// A message, little-endian: u32 whole length; seven header values, i32; u16 number of units; for each unit u8 type,
// u8 length of the name, the name, u32 length, the bytes.

constexpr int c_protoHeaderCount = 7;
constexpr int c_protoTextUnit = 1;
constexpr int c_protoBinaryUnit = 3;

struct ProtoMessage;

#pragma GCC visibility push(default)
extern "C" {
ProtoMessage* CreateProtoMessage();
void DestroyProtoMessage(ProtoMessage* message);

// 0: done. Else GetProtoError says why not.
int SetProtoHeader(ProtoMessage* message, int index, int32_t value);
int GetProtoHeader(ProtoMessage* message, int index, int32_t* value);
int AddProtoUnit(ProtoMessage* message, int type, const char* name, const char* bytes, int length);
int ParseProtoMessage(ProtoMessage* message, const char* bytes, int length);  // a failure leaves it empty

// Called twice. Without a buffer it sets and answers the length; negative: nothing there. With a buffer of *length
// bytes, positive: copied (also for a unit without bytes). Names are compared exactly and the first one counts.
int GetProtoUnit(ProtoMessage* message, const char* name, char* buffer, int* length);
int ComposeProtoMessage(ProtoMessage* message, char* buffer, int* length);

const char* GetProtoError();  // of the calling thread
}
#pragma GCC visibility pop
