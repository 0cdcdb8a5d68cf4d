#include "app/PanelInfo.h"

#include <tinyxml.h>

#include <algorithm>
#include <cstdlib>

#include "helpers/text/Elements.h"
#include "helpers/text/Programs.h"
#include "platform/text/Convert.h"

static bool Has(const CString& letters, char upperCase) {
    return letters.Find(upperCase) >= 0 || letters.Find(static_cast<char>(upperCase | 0x20)) >= 0;
}

PanelKind PanelInfo::KindOf(const CString& letters) {
    if (Has(letters, 'M'))
        return PanelKind::Inline;
    if (Has(letters, 'P'))
        return PanelKind::Popup;
    return Has(letters, 'D') ? PanelKind::Reserved : PanelKind::Docking;
}

bool PanelInfo::HasLetter(char upperCase) const {
    return Has(position.letters, upperCase);
}

bool PanelInfo::HasPosition(PanelKind kind) const {
    return GetKind() == kind ||
           std::ranges::any_of(others, [kind](const Position& other) { return KindOf(other.letters) == kind; });
}

bool PanelInfo::SetSizeForPosition(PanelKind kind, CSize size) {
    if (GetKind() == kind) {
        position.size = size;
        return true;
    }
    const auto found = std::ranges::find(others, kind, [](const Position& other) { return KindOf(other.letters); });
    if (found == others.end())
        return false;
    found->size = size;
    return true;
}

bool PanelInfo::SwitchPosition(PanelKind kind) {
    if (GetKind() == kind)
        return true;
    const auto found = std::ranges::find(others, kind, [](const Position& other) { return KindOf(other.letters); });
    if (found == others.end())
        return false;
    const Position wanted = *found;
    others.erase(found);
    others.push_back(position);
    position = wanted;
    return true;
}

// --- The installation's document -------------------------------------------------------------------------------------

// "width,height"; a single number is the height.
static CSize ReadSize(const std::string& text) {
    const size_t comma = text.find(',');
    if (comma == std::string::npos)
        return {0, atoi(text.c_str())};
    return {atoi(text.substr(0, comma).c_str()), atoi(text.substr(comma + 1).c_str())};
}

static PanelInfo::Position ReadPosition(TiXmlElement& element) {
    return {TextOf(&element, "position"), ReadSize(TextOf(&element, "size").Str())};
}

void CPanelInfoManager::Load(TiXmlDocument& sysconfig) {
    const TiXmlHandle panels = TiXmlHandle(&sysconfig).FirstChildElement("SysConfig").FirstChildElement("Panels");
    for (TiXmlElement* element = panels.FirstChildElement("Panel").ToElement(); element;
         element = element->NextSiblingElement("Panel")) {
        auto panel = std::make_unique<PanelInfo>();
        panel->name = TextOf(element, "name");
        panel->caption = TextOf(element, "caption");
        if (IsHongKongLocale())
            panel->caption = CString(text::ToTraditional(panel->caption.Str()));
        panel->layout = TextOf(element, "layout");
        panel->grant = TextOf(element, "grant");
        panel->maximize = TextOf(element, "maximize") == "1";
        panel->position = ReadPosition(*element);
        for (TiXmlElement* other = element->FirstChildElement("OtherPosition"); other;
             other = other->NextSiblingElement("OtherPosition"))
            panel->others.push_back(ReadPosition(*other));
        m_panels[panel->name.Str()] = std::move(panel);
    }
}

PanelInfo* CPanelInfoManager::Find(const CString& name) {
    const auto found = m_panels.find(name.Str());
    return found == m_panels.end() ? nullptr : found->second.get();
}
