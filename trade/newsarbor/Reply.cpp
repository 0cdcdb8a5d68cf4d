#include "trade/newsarbor/Reply.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "outside/packmill/Packmill.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"
#include "trade/newsarbor/Message.h"

namespace {

// Null for a refusal, and for what cannot be read.
Message Accepted(const char* body, int size) {
    Message message = NewMessage();
    int32_t error = 0;
    if (ParseProtoMessage(message.get(), body, size) != 0 ||
        GetProtoHeader(message.get(), c_errorHeader, &error) != 0 || error != 0)
        message.reset();
    return message;
}

std::optional<std::string> UnitOf(const char* body, int size, const char* name) {
    const Message message = Accepted(body, size);
    int length = 0;
    if (!message || GetProtoUnit(message.get(), name, nullptr, &length) < 0)
        return {};
    std::string bytes(length, '\0');
    GetProtoUnit(message.get(), name, bytes.data(), &length);
    return bytes;
}

// False when the rows cannot be read, or `take` refuses one.
bool ReadRows(const char* body, int size, const std::function<bool(IRowReader&)>& take) {
    const std::optional<std::string> bytes = UnitOf(body, size, "qxans");
    IPackService& packer = *getPackServiceInstance(0);
    IRowReader* rows = bytes ? packer.Unpack(bytes->data(), static_cast<int>(bytes->size())) : nullptr;
    if (!rows)
        return false;
    while (!rows->AtEnd() && take(*rows))
        rows->NextRow();
    const bool isRead = rows->AtEnd();
    packer.ReleaseUnpacker(rows);
    return isRead;
}

}  // namespace

int CInformationReply::FunctionNo() const {
    const Message message = NewMessage();
    int32_t function = 0;
    if (ParseProtoMessage(message.get(), m_body.data(), static_cast<int>(m_body.size())) == 0)
        GetProtoHeader(message.get(), c_functionHeader, &function);
    return function;
}

char* CInformationReply::GetBody(int& size) {
    size = static_cast<int>(m_body.size());
    char* body = new char[size];
    std::ranges::copy(m_body, body);
    return body;
}

bool CInformationReply::CheckResult(const char* body, int size) {
    return Accepted(body, size) != nullptr;
}

bool CInformationReply::SaveAttachment(const char* body, int size, const char* folder, CString& path) {
    const std::optional<std::string> file = UnitOf(body, size, "blob_personal");
    const std::string fresh = folder + m_fileName + ".new" + std::to_string(GetCurrentProcessId());
    if (!file || !paths::IsPlainName(m_fileName) || !files::Write(fresh, *file))
        return false;
    path = fresh;
    return true;
}

bool CInformationReply::GetBlockMap(const char* body, int size, CMap<int, int, CString, const CString&>& names) {
    return ReadRows(body, size, [&](IRowReader& row) {
        const int id = row.ValueInt(row.FindColumn("vc_bk"));
        const CString name = row.ValueText(row.FindColumn("vc_block_name"));
        names.SetAt(id, name);
        return id != 0 && !name.IsEmpty();
    });
}

bool CInformationReply::GetBlockCodes(const char* body, int size, CArray<common::CodeID>& codes) {
    return ReadRows(body, size, [&](IRowReader& row) {
        common::CodeID code;
        if (!code.fromString(row.ValueText(row.FindColumn("vc_code"))))
            return false;
        codes.Add(code);
        return true;
    });
}
