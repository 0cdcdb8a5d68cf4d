/*
 * Reads a layout from its XML file into the tree of cells and writes the tree back. Load looks for
 * a file of the layout's name first and turns to the system layouts only if there is none.
 * ReadChildren builds the halves recursively and keeps the rule that a cell has both halves or
 * neither, which Save and the views rely on. Save leaves out parameters and the draggable flag.
 */
#include <tinyxml.h>

#include <cstdlib>

#include "app/LayoutContext.h"
#include "app/MessagePromptDialog.h"
#include "app/SystemDocuments.h"
#include "helpers/text/Elements.h"
#include "helpers/text/Paths.h"
#include "outside/sharedon/XmlHelper.h"
#include "platform/system/Files.h"
#include "platform/system/Paths.h"

// Layouts as files.

CString CLayoutContext::UserLayoutFile(const CString& name) {
    // The name becomes part of a path, so one that is not plain gives an empty path, which Save
    // refuses.
    if (!paths::IsPlainName(name.Str()))
        return {};
    return GetModulePath() + "public\\layout\\self\\" + name + ".xml";
}

// Where the layout stands, or the file of all system layouts.
static CString FindLayoutFile(const CString& name) {
    // The order decides: a layout in self hides one of the same name in trade or quote.
    for (const char* folder : {"self", "trade", "quote"}) {
        const CString path = GetModulePath() + "public\\layout\\" + folder + "\\" + name + ".xml";
        if (files::Exists(path.Str()))
            return path;
    }
    return {};
}

static bool Parse(const CString& path, TiXmlDocument& document) {
    if (XmlHelper::Parse(files::Read(path.Str()), document))
        return true;
    CString text;
    text.Format("分析布局文件(%s)失败.", path);
    text.AppendFormat("\r\n行:%d 列:%d\r\n错识原因:%s", document.ErrorRow(), document.ErrorCol(), document.ErrorDesc());
    CMessagePromptDialog::Show(CMessagePromptDialog::Error, text);
    return false;
}

void CLayoutContext::ReadNode(CLayoutNode& node, TiXmlElement& element) {
    const CString side = TextOf(&element, "location");
    node.side = side.IsEmpty() ? '\0' : side[0];
    // Empty text gives 0, which leaves the size to the other cell.
    node.size = atoi(TextOf(&element, "size"));
    node.draggable = TextOf(&element, "spliter") != "no";
    for (TiXmlElement* child = element.FirstChildElement("Window"); child;
         child = child->NextSiblingElement("Window")) {
        auto window = std::make_unique<CNodeWndDescription>();
        window->caption = TextOf(child, "caption");
        window->location = TextOf(child, "location");
        window->param.SetXmlData(child->GetText() ? child->GetText() : "");
        // Param elements are set after the element's own text has been loaded into the set.
        for (TiXmlElement* param = child->FirstChildElement("Param"); param; param = param->NextSiblingElement("Param"))
            window->param.SetString(TextOf(param, "name"), TextOf(param, "value"));
        node.windows.push_back(std::move(window));
    }
}

void CLayoutContext::ReadChildren(CLayoutNode& parent, TiXmlElement* first) {
    // Sides L and T fill the first half and the others the second. If two siblings claim the same
    // half, the later one replaces the earlier.
    for (TiXmlElement* element = first; element; element = element->NextSiblingElement()) {
        auto node = std::make_unique<CLayoutNode>();
        ReadNode(*node, *element);
        if (TiXmlElement* inner = element->FirstChildElement("Node"))
            ReadChildren(*node, inner);
        (node->IsFirst() ? parent.first : parent.second) = std::move(node);
    }
    // Half a split is a whole cell.
    if (!parent.first != !parent.second) {
        // The lone half is held in a local so that it outlives the moves out of it. If a cell has
        // only an L half with window A, the cell itself becomes a leaf with A. It keeps its own
        // side and size, since those describe its place in its parent.
        const std::unique_ptr<CLayoutNode> only = std::move(parent.first ? parent.first : parent.second);
        parent.windows = std::move(only->windows);
        parent.first = std::move(only->first);
        parent.second = std::move(only->second);
        parent.draggable = only->draggable;
    }
}

bool CLayoutContext::Load() {
    if (m_name == "error_page_name" || !paths::IsPlainName(m_name.Str()))
        return false;
    TiXmlDocument document;
    TiXmlElement* layout = nullptr;
    const CString file = FindLayoutFile(m_name);
    if (!file.IsEmpty()) {
        // A file that exists but cannot be parsed ends the load; the system layouts are not tried
        // instead.
        if (!Parse(file, document))
            return false;
        layout = document.FirstChildElement("Layout");
    } else {
        if (!ReadSystemLayouts(document))
            return false;
        layout =
            TiXmlHandle(&document).FirstChildElement("SysLayout").FirstChildElement(m_name.GetString()).ToElement();
    }
    TiXmlElement* node = layout ? layout->FirstChildElement("Node") : nullptr;
    if (!node)
        return false;
    m_focusName = TextOf(layout, "focus_window");
    // A first Node without a location is the whole layout as one cell. With a location, it and its
    // siblings are the halves of the root.
    if (TextOf(node, "location").IsEmpty())
        ReadNode(m_root, *node);
    else
        ReadChildren(m_root, node);
    // This must follow the reading of the nodes, which may overwrite the root's flag.
    if (TextOf(layout, "spliter") == "no")
        m_root.draggable = false;
    return true;
}

// --- Saving ----------------------------------------------------------------------------------------------------------

// Written by hand: the XML library would take GBK bytes apart.
static std::string Quoted(const CString& text) {
    std::string quoted;
    // Going byte by byte cannot split a GBK character: its second byte is 0x40 or higher, and the
    // three replaced signs lie below that. A&B becomes "A&amp;B".
    for (const char c : text.Str()) {
        if (c == '&')
            quoted += "&amp;";
        else if (c == '<')
            quoted += "&lt;";
        else if (c == '"')
            quoted += "&quot;";
        else
            quoted += c;
    }
    return "\"" + quoted + "\"";
}

static void Write(std::string& xml, const CLayoutNode& node, const std::string& indent) {
    const std::string side = node.side ? std::string(1, node.side) : "";
    xml += indent + "<Node location=" + Quoted(side) + " size=\"" + std::to_string(node.size) + "\">\n";
    for (const auto& window : node.windows)
        xml += indent + "    <Window caption=" + Quoted(window->caption) + " location=" + Quoted(window->location) +
               " />\n";
    for (const CLayoutNode* child : {node.first.get(), node.second.get()}) {
        if (child)
            Write(xml, *child, indent + "    ");
    }
    xml += indent + "</Node>\n";
}

bool CLayoutContext::Save(const CString& path) const {
    std::string xml = "<?xml version=\"1.0\" encoding=\"GB2312\"?>\n<Layout>\n";
    // A leaf root is written as one Node with an empty location, a split root as its two halves
    // directly under Layout. Load tells the two forms apart by that location.
    if (m_root.IsLeaf()) {
        Write(xml, m_root, "    ");
    } else {
        Write(xml, *m_root.first, "    ");
        Write(xml, *m_root.second, "    ");
    }
    return !path.IsEmpty() && files::Write(path.Str(), xml + "</Layout>\n");
}
