#include "config/objects/TradeConfig.h"

#include <cstdlib>

#include "config/core/Secret.h"
#include "config/core/Services.h"
#include "helpers/text/Elements.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/text/Gbk.h"

namespace {

constexpr char c_file[] = "system/lmrconfig/TradeConfig.xml";

// Leaves the default where the element or the attribute is missing.
template <class Number>
void ReadNumber(const TiXmlElement* element, const char* name, Number& number) {
    int value;
    if (element && element->QueryIntAttribute(name, &value) == TIXML_SUCCESS)
        number = Number(value);
}

TradeFields ReadPairs(TiXmlElement* parent, const char* item, const char* key = "name", const char* value = "value") {
    TradeFields pairs;
    for (const TiXmlElement* element : ChildrenOf(parent, item)) {
        if (!TextOf(element, key).IsEmpty())
            pairs[TextOf(element, key).Str()] = TextOf(element, value);
    }
    return pairs;
}

TradeSite ReadSite(TiXmlElement* element) {
    return {.id = TextOf(element, "id"),
            .name = TextOf(element, "name"),
            .altName = TextOf(element, "altName"),
            .branch = TextOf(element, "branch"),
            .text1 = TextOf(element, "text1"),
            .text2 = TextOf(element, "text2"),
            .category = IntOf(element, "category"),
            .header = IntOf(element, "header"),
            .value = IntOf(element, "value"),
            .record = ReadPairs(element, "Record"),
            .values = ReadPairs(element, "Value")};
}

void ReadOrderResult(const TiXmlElement* element, OrderResultSettings& settings) {
    if (!element)
        return;
    ReadNumber(element, "show", settings.show);
    if (element->Attribute("soundType"))
        settings.soundType = TextOf(element, "soundType");
    settings.soundFile = TextOf(element, "soundFile");
}

void ReadAccount(const TiXmlElement* element, TradeAccountConfig& account) {
    if (!element)
        return;
    ReadNumber(element, "pushValue", account.pushValue);
    ReadNumber(element, "push", account.push);
    ReadNumber(element, "confirm", account.confirm);
    ReadOrderResult(element->FirstChildElement("Success"), account.success);
    ReadOrderResult(element->FirstChildElement("Failure"), account.failure);
    const char* lists = element->Attribute("pushInit");
    if (!lists)
        return;
    account.pushInit.clear();
    for (const std::string& number : text::Split(lists, ",")) {
        if (const int requestNo = std::atoi(number.c_str()); requestNo > 0)
            account.pushInit.push_back(requestNo);
    }
}

void ReadFutures(TiXmlElement* element, TradeAccountConfig& account) {
    ReadNumber(element, "isUseLocal", account.isUseLocal);
    ReadNumber(element, "codeMatchType", account.codeMatchType);
    for (const TiXmlElement* contract : ChildrenOf(element, "Contract")) {
        TradeFields& row = account.contracts.emplace_back();
        for (const TiXmlAttribute* field = contract->FirstAttribute(); field; field = field->Next())
            row[field->Name()] = field->Value();
    }
}

TradeSecrets ReadSecrets(const TiXmlElement* client, const TiXmlElement* server) {
    TradeSecrets secrets;
    if (client) {
        text::Copy(secrets.client.name, TextOf(client, "name").Str());
        text::Copy(secrets.client.certificate, TextOf(client, "certificate").Str());
        text::Copy(secrets.client.key, TextOf(client, "key").Str());
        text::Copy(secrets.client.password, OpenSecret(TextOf(client, "password")).Str());
    }
    if (server) {
        secrets.cipherKey = OpenSecret(TextOf(server, "cipherKey"));
        secrets.serverPassword = OpenSecret(TextOf(server, "password"));
        secrets.pushUser = OpenSecret(TextOf(server, "pushUser"));
    }
    return secrets;
}

}  // namespace

CTradeConfig::CTradeConfig() {
    XmlHelper xml;
    TiXmlElement* root = xml.LoadFromFile(c_file, false) ? xml.GetNode("TradeConfig") : nullptr;
    if (!root) {
        g_logger.Error("%s cannot be read", c_file);
        return;
    }
    m_secrets = ReadSecrets(root->FirstChildElement("Client"), root->FirstChildElement("Server"));
    ReadAccount(root->FirstChildElement("Account"), m_account);
    ReadFutures(root->FirstChildElement("Futures"), m_account);
    for (TiXmlElement* site : ChildrenOf(root, "Site"))
        m_sites.try_emplace(TextOf(site, "id").Str(), ReadSite(site));
    for (TiXmlElement* fields : ChildrenOf(root, "Fields"))
        m_defaultFields.try_emplace(IntOf(fields, "request"), ReadPairs(fields, "Field"));
    for (TiXmlElement* codes : ChildrenOf(root, "Codes"))
        m_codeTables.try_emplace(TextOf(codes, "table").Str(), ReadPairs(codes, "Code", "code", "text"));
}

const TradeSite* CTradeConfig::FindSite(const CString& id) {
    const auto site = m_sites.find(id.Str());
    return site == m_sites.end() ? nullptr : &site->second;
}

const TradeFields& CTradeConfig::GetDefaultFields(int requestNo) {
    static const TradeFields none;
    const auto fields = m_defaultFields.find(requestNo);
    return fields == m_defaultFields.end() ? none : fields->second;
}

CString CTradeConfig::GetCodeText(const char* table, const CString& code) {
    const auto codes = m_codeTables.find(table ? table : "");
    if (codes == m_codeTables.end())
        return "";
    const auto text = codes->second.find(code.Str());
    return text == codes->second.end() ? CString() : text->second;
}
