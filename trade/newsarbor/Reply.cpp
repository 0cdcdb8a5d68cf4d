/*
 * Reads the answer to one request. Apart from GetBody and FunctionNo, the methods work on the body
 * that the caller passes in and parse it anew at each call, so they share no parsed state and need
 * no order. A named unit is handed out only when the message parses and its error field is 0, and
 * rows are walked by a callback that can stop the walk.
 */
#include "trade/newsarbor/Reply.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "outside/kzrjycommd/GatewayMessage.h"
#include "outside/packmill/PackRow.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"
#include "platform/system/Process.h"

namespace {

// False for a refusal, and for what cannot be read.
bool ReadAccepted(CGatewayMessage& message, const char* body, int size) {
    return body && size > 0 && message.Parse({body, size_t(size)}) && message.Get(CGatewayMessage::Error) == 0;
}

// Nothing for a refusal or an absent unit. A unit that is present but empty gives an empty string,
// so SaveAttachment still writes a file for it.
std::optional<std::string> UnitOf(const char* body, int size, const char* name) {
    CGatewayMessage message;
    if (!ReadAccepted(message, body, size) || !message.HasUnit(name))
        return {};
    return message.Unit(name);
}

// False when the rows cannot be read, or `take` refuses one.
bool ReadRows(const char* body, int size, const std::function<bool(IRowReader&)>& take) {
    const auto rows = UnpackRows(UnitOf(body, size, "qxans").value_or(""));
    if (!rows)
        return false;
    while (!rows->AtEnd() && take(*rows))
        rows->NextRow();
    // A refused row leaves the loop before NextRow, so the reader is not at its end and the answer
    // is false. No rows at all is a success.
    return rows->AtEnd();
}

}  // namespace

int CInformationReply::FunctionNo() const {
    CGatewayMessage message;
    return message.Parse(m_body) ? message.Get(CGatewayMessage::Function) : 0;
}

char* CInformationReply::GetBody(int& size) {
    size = static_cast<int>(m_body.size());
    char* body = new char[size];
    std::ranges::copy(m_body, body);
    return body;
}

bool CInformationReply::CheckResult(const char* body, int size) {
    CGatewayMessage message;
    return ReadAccepted(message, body, size);
}

bool CInformationReply::SaveAttachment(const char* body, int size, const char* folder, CString& path) {
    const std::optional<std::string> file = UnitOf(body, size, "blob_personal");
    // The folder is put in front as it is, so it must end with its separator: "x/", "a.xml" and
    // process 42 give "x/a.xml.new42".
    const std::string fresh = folder + m_fileName + ".new" + std::to_string(GetCurrentProcessId());
    // The name is tested before Write is reached, and `path` stays untouched on failure.
    if (!file || !paths::IsPlainName(m_fileName) || !files::Write(fresh, *file))
        return false;
    path = fresh;
    return true;
}

bool CInformationReply::GetBlockMap(const char* body, int size, CMap<int, int, CString, const CString&>& names) {
    return ReadRows(body, size, [&](IRowReader& row) {
        const int id = row.ValueInt(row.FindColumn("vc_bk"));
        const CString name = row.ValueText(row.FindColumn("vc_block_name"));
        // Stored before the check, so after false the map may hold the refused row and those
        // before it. A repeated id keeps its last name.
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
