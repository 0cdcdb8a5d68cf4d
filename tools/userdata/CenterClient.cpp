/*
 * Packs each request for the center server into named fields, sends it, waits, and hands the reply
 * to a reader that decodes it. The public requests all pass through Ask, which keeps the reader in
 * m_reader; OnInformationReply runs it and leaves its verdict in m_isAnswered. Since both members
 * are shared, a client can carry only one request at a time. The queries let their reader fill a
 * local variable, which counts only once Ask has returned true.
 */
#include "tools/userdata/CenterClient.h"

#include <memory>

namespace {

constexpr int c_uploadFile = 50610, c_downloadFile = 50611, c_storeCodes = 50612, c_queryCodes = 50613;
constexpr int c_storeBlocks = 50630, c_queryBlocks = 50631;
constexpr int c_patience = 10000;
// Text fields are declared with this width whatever their length; a raw field declares its own
// byte count.
constexpr int c_textWidth = 255, c_scale = 4;

}  // namespace

// Succeeds only if the reply arrived in time and the reader accepted it. The flag is cleared
// before sending, or the verdict of the previous request could pass for this one.
bool CCenterClient::Ask(int functionNo, const std::vector<Field>& fields, Reader reader) {
    m_reader = std::move(reader);
    m_isAnswered = false;
    m_core.ResetPacket();
    m_core.SetFunctionNo(functionNo);
    m_core.BeginPack();
    // All fields are declared before the first value goes in. The values carry no names here, so
    // both loops must walk the list in the same order.
    for (const Field& field : fields)
        m_core.AddField(field.name, field.isRaw ? 'R' : 'S', field.isRaw ? int(field.value.size()) : c_textWidth,
                        c_scale);
    for (const Field& field : fields) {
        if (field.isRaw)
            m_core.AddRaw(field.value.data(), static_cast<int>(field.value.size()));
        else
            m_core.AddStr(field.value.c_str());
    }
    m_core.EndPack();
    return m_core.SendAndWait(c_patience, this) && m_isAnswered;
}

void CCenterClient::OnInformationReply(IInformationReply* reply, int) {
    int size = 0;
    // The array is owned here and freed on return, so a reader must copy what it wants to keep.
    const std::unique_ptr<char[]> body(reply->GetBody(size));
    m_isAnswered = m_reader(*reply, body.get(), size);
}

bool CCenterClient::SendFileUpload(const std::string& saveName, const std::string& extension,
                                   const std::string& bytes) {
    // Only the content is raw: AddStr takes a C string, which would end at the first zero byte.
    return Ask(c_uploadFile, {{"l_action_in", "1"},
                              {"c_login_type", "2"},
                              {"c_personal_type", "1"},
                              {"vc_customer_no", m_customer.Str()},
                              {"vc_save_name", saveName},
                              {"vc_atattch_ext", extension},
                              {"l_atattch_size", std::to_string(bytes.size())},
                              {"blob_personal", bytes, true}});
}

std::optional<CString> CCenterClient::DownloadFile(const std::string& folder, const std::string& saveName,
                                                   const std::string& extension) {
    CString path;
    const auto save = [&](IInformationReply& reply, const char* body, int size) {
        return reply.SaveAttachment(body, size, folder.c_str(), path);
    };
    const std::vector<Field> fields = {{"c_login_type", "2"},
                                       {"c_personal_type", "1"},
                                       {"vc_customer_no", m_customer.Str()},
                                       {"vc_save_name", saveName},
                                       {"vc_atattch_ext", extension}};
    return Ask(c_downloadFile, fields, save) ? std::optional(path) : std::nullopt;
}

std::optional<CCenterClient::Blocks> CCenterClient::QueryServerBlocks() {
    CMap<int, int, CString, const CString&> names;
    const auto read = [&](IInformationReply& reply, const char* body, int size) {
        return reply.GetBlockMap(body, size, names);
    };
    if (!Ask(c_queryBlocks, {{"vc_customer_no", m_customer.Str()}}, read))
        return {};
    Blocks blocks;
    int id = 0;
    CString name;
    // The step stores the pair that the body has just read. It runs before the condition is tested
    // again, so the last pair is kept too.
    for (POSITION next = names.GetStartPosition(); next; blocks[id] = name)
        names.GetNextAssoc(next, id, name);
    return blocks;
}

bool CCenterClient::SendBlockList(const CString& list) {
    return Ask(c_storeBlocks,
               {{"l_action_in", "4"}, {"vc_customer_no", m_customer.Str()}, {"vc_block_name", list.Str()}});
}

// A text without a type means a stock.
bool CCenterClient::SendBlockCodes(int id, const Codes& codes) {
    std::string list;
    // Commas go only between codes, so an empty group sends an empty text.
    for (const common::CodeID& code : codes)
        list += (list.empty() ? "" : ",") + (code.type == common::TYPE_STOCK ? code.toString() : code.toFullString());
    return Ask(c_storeCodes, {{"vc_customer_no", m_customer.Str()}, {"vc_bk", std::to_string(id)}, {"vc_codes", list}});
}

std::optional<CCenterClient::Codes> CCenterClient::QueryBlockCodes(int id) {
    CArray<common::CodeID> codes;
    const auto read = [&](IInformationReply& reply, const char* body, int size) {
        return reply.GetBlockCodes(body, size, codes);
    };
    // Nothing is returned only for a failed request; an accepted reply without codes gives an
    // empty vector.
    if (!Ask(c_queryCodes, {{"c_query_type", "0"}, {"vc_customer_no", m_customer.Str()}, {"vc_bk", std::to_string(id)}},
             read))
        return {};
    return Codes(codes.begin(), codes.end());
}
