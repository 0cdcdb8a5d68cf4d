#include "skin/theme/Document.h"

#include <algorithm>
#include <cstdlib>
#include <span>

#include "outside/sharedon/XmlHelper.h"
#include "platform/gdi/Gdi.h"
#include "platform/text/Gbk.h"
#include "platform/user/User.h"
#include "skin/Log.h"
#include "skin/theme/Slips.h"

namespace skin {
namespace {

using Desc = DirectUI_ItemDesc;

constexpr const char* c_itemTags[] = {"text", "image", "line", "rectangle", "animate", "eventitem", "drawitem"};

// Drawn items are collected kind by kind, and so they are painted.
constexpr Desc::Kind c_inElement[] = {Desc::RECTANGLE, Desc::LINE,       Desc::ANIMATE, Desc::DRAW_ITEM,
                                      Desc::IMAGE,     Desc::EVENT_ITEM, Desc::TEXT};
constexpr Desc::Kind c_inEventItem[] = {Desc::RECTANGLE, Desc::IMAGE, Desc::TEXT, Desc::LINE, Desc::ANIMATE};
constexpr Desc::Kind c_inDrawItem[] = {Desc::RECTANGLE, Desc::IMAGE, Desc::EVENT_ITEM,
                                       Desc::LINE,      Desc::TEXT,  Desc::ANIMATE};

constexpr std::string_view c_kindsWithItems[] = {"button", "checkbutton", "radiobutton", "static",   "edit",
                                                 "window", "header",      "listbox",     "listview", "tree"};
constexpr const char* c_windowChildren[] = {"btnclose", "btnmax",     "btnrestore",  "btnmin",
                                            "btnhelp",  "background", "bmpscrollbar"};

bool IsPictureName(const std::string& name) {
    const std::string lower = text::Lower(name);
    return std::ranges::any_of(std::initializer_list<const char*>{"bmp", "gif", "png", "jpg", "ico"},
                               [&](const char* ending) { return lower.ends_with(ending); });
}

class Reader {
public:
    explicit Reader(const FileSource& files) : m_files(files) {}

    Theme Read(const TiXmlElement& root) {
        using Section = std::pair<const char*, void (Reader::*)(const TiXmlElement&, const Attributes&)>;
        constexpr Section c_sections[] = {{"font", &Reader::ReadFont},       {"color", &Reader::ReadColor},
                                          {"cursor", &Reader::ReadCursor},   {"image", &Reader::ReadImage},
                                          {"command", &Reader::ReadCommand}, {"constrol", &Reader::ReadControl}};
        const TiXmlElement* last = nullptr;  // each section is sought behind the one before
        for (const auto& [name, read] : c_sections) {
            const TiXmlElement* section = last ? last->NextSiblingElement(name) : root.FirstChildElement(name);
            if (!section)
                continue;
            last = section;
            for (auto* item = section->FirstChildElement("item"); item; item = item->NextSiblingElement("item")) {
                Attributes values;
                Take(*item, values);
                (this->*read)(*item, values);
            }
        }
        return std::move(m_theme);
    }

private:
    COLORREF NamedColor(const std::string& name) const {
        const auto found = m_theme.colors.find(name);
        return found != m_theme.colors.end() ? found->second
                                             : Resources().GetColor(name).value_or(GetSysColor(COLOR_BACKGROUND));
    }

    void Take(const TiXmlElement& from, Attributes& into, const std::string& prefix = {}) const {
        for (const TiXmlAttribute* attribute = from.FirstAttribute(); attribute; attribute = attribute->Next()) {
            const std::string &name = attribute->NameTStr(), &value = attribute->ValueStr();
            if (value.starts_with('#') && (name == "color" || name.find("Color") != name.npos))
                into.SetColor(prefix + name, NamedColor(value.substr(1)));
            else
                into.Set(prefix + name, value);
        }
    }

    void ReadFont(const TiXmlElement&, const Attributes& item) {
        if (!item.Has("id") || !item.Has("fontface") || !item.Number("fontsize")) {
            m_theme.hasBadFont = true;
            return;
        }
        m_theme.fonts[item.Text("id")] = {item.Text("fontface"), item.Number("fontsize"), item.IsTrue("bold"),
                                          item.IsTrue("underline")};
    }

    void ReadColor(const TiXmlElement&, const Attributes& item) {
        if (item.Has("id"))
            m_theme.colors[item.Text("id")] = item.Color("value");
    }

    // The only cursor that skins ask for by name is the hand.
    void ReadCursor(const TiXmlElement&, const Attributes& item) {
        const std::string& value = item.Text("value");
        if (item.Has("id") && !value.empty())
            m_theme.cursors[item.Text("id")] =
                LoadCursor(nullptr, value[0] == '#' ? MAKEINTRESOURCE(std::atoi(value.c_str() + 1)) : IDC_HAND);
    }

    void ReadImage(const TiXmlElement&, const Attributes& item) {
        if (!item.Has("id") || !IsPictureName(item.Text("value")))
            return;
        std::optional<std::string> bytes = m_files(item.Text("value"));
        if (!bytes || bytes->empty()) {
            g_log.Error("The skin's picture %s is missing or damaged", item.Text("value").c_str());
            return;
        }
        const auto image = std::make_shared<CSkinDrawImage>(std::move(*bytes));
        image->SetBitmapRules(item.Color("clipcolor", c_keyColor), item.IsNotFalse("adjusthsb"));
        m_theme.images[item.Text("id")] = image;
    }

    void ReadCommand(const TiXmlElement&, const Attributes& item) {
        if (item.Has("id") && item.Has("image"))
            m_theme.commandImages.emplace(item.Text("id"), item.Text("image"));
    }

    void ReadControl(const TiXmlElement& node, const Attributes& item) {
        CSkinElement element;
        element.kind = item.Text("class");
        element.id = element.kind == "comwnd" ? element.kind : item.Text("id");
        element.layout = item.Place();
        if (const TiXmlElement* attribute = node.FirstChildElement("attribute"))
            Take(*attribute, element);
        for (const char* name : c_windowChildren) {
            if (const TiXmlElement* child = node.FirstChildElement(name))
                Take(*child, element, std::string(name) + ".");
        }
        if (node.FirstChildElement("bmpscrollbar"))
            element.Set("bmpScrollbar", element.Text("bmpscrollbar.picFile"));
        if (std::ranges::count(c_kindsWithItems, element.kind))
            element.items = ReadItems(node, c_inElement);
        m_theme.elements.push_back(std::move(element));
    }

    std::vector<Desc> ReadItems(const TiXmlElement& container, std::span<const Desc::Kind> order) const {
        std::vector<Desc> items;
        for (const Desc::Kind kind : order) {
            const char* tag = c_itemTags[kind];
            for (auto* node = container.FirstChildElement(tag); node; node = node->NextSiblingElement(tag)) {
                Desc& item = items.emplace_back();
                item.kind = kind;
                Take(*node, item);
                if (kind == Desc::EVENT_ITEM)
                    item.children = ReadItems(*node, c_inEventItem);
                if (kind == Desc::DRAW_ITEM)
                    item.children = ReadItems(*node, c_inDrawItem);
            }
        }
        return items;
    }

    const FileSource& m_files;
    Theme m_theme;
};

}  // namespace

std::optional<Theme> ReadTheme(const std::string& xml, const FileSource& files) {
    TiXmlDocument document;
    const TiXmlElement* root =
        XmlHelper::Parse(WithoutSlips(xml), document) ? document.FirstChildElement("theme") : nullptr;
    return root ? std::optional(Reader(files).Read(*root)) : std::nullopt;
}

}  // namespace skin
