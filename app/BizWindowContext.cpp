/*
 * Turns the Window elements of the configuration into numbered menu commands and finds an entry
 * again by its number. Numbers start at 1 in document order and stay below SAVE, which is 996, so
 * they never meet the fixed commands.
 */
#include "app/BizWindowContext.h"

#include <tinyxml.h>

CBizWindowContext::CBizWindowContext(TiXmlDocument& sysconfig) {
    const TiXmlHandle windows = TiXmlHandle(&sysconfig).FirstChildElement("SysConfig").FirstChildElement("BizWindows");
    UINT command = 1;
    for (TiXmlElement* window = windows.FirstChildElement("Window").ToElement(); window && command < SAVE;
         window = window->NextSiblingElement("Window")) {
        const char* caption = window->Attribute("caption");
        const char* location = window->Attribute("location");
        // An element without caption or location uses up no number: if the second of three lacks
        // one, the third becomes command 2.
        if (caption && location)
            m_windows[command++] = {caption, location};
    }
}

const CBizWindowInfo* CBizWindowContext::Find(UINT command) const {
    const auto found = m_windows.find(command);
    return found == m_windows.end() ? nullptr : &found->second;
}

void CBizWindowContext::FillMenu(CMenu& menu, bool canSplit) const {
    menu.CreatePopupMenu();
    if (canSplit) {
        menu.AppendMenu(MF_STRING, SPLIT_COLUMNS, "左右拆分");
        menu.AppendMenu(MF_STRING, SPLIT_ROWS, "上下拆分");
        menu.AppendMenu(MF_SEPARATOR);
    }
    for (const auto& [command, window] : m_windows)
        menu.AppendMenu(MF_STRING, command, window.caption);
    if (!m_windows.empty())
        menu.AppendMenu(MF_SEPARATOR);
    menu.AppendMenu(MF_STRING, SAVE, "保存布局");
}
