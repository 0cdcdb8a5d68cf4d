#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "config/MenuBar.h"
#include "config/core/ConfigObject.h"

class CQxMenuBarCfg final : public CConfigObject<IQxMenuBar> {
public:
    // Names this user to the pages that buttons open.
    using MachineUid = std::function<CString()>;

    CQxMenuBarCfg(CConfigBase* file, MachineUid machineUid);

    int GetMainMenu(CPtrArray* out) override;
    int SetItemSubMenu(CMenuTopButton** top, int entry, CPtrArray* items, int item) override;
    int RemoveMenuItems(CMenuTopButton** top, CWordArray* ids) override;
    int SetMenuSubMenu(CMenuTopButton** top, int entry, CPtrArray* items) override;
    int GetMenuButtons(CPtrArray* out) override;
    int RemoveMenuButton(MenuButtonRecord** button) override;
    MenuButtonRecord* GetCloseButton() override { return &m_close; }
    MenuButtonRecord* GetMaxButton() override { return &m_max; }
    MenuButtonRecord* GetRestoreButton() override { return &m_restore; }
    MenuButtonRecord* GetMinButton() override { return &m_min; }
    int GetToolBar(const CString& name, ToolBarRecord* out) override;
    void ReleaseToolBar(ToolBarRecord* toolBar) override;
    int GetLogos(CPtrArray* out) override;
    const std::vector<std::string>& GetToolBarImageUrls() override { return m_imageUrls; }
    MenuButtonRecord* GetShowButton() override { return &m_show; }
    MenuButtonRecord* GetHideButton() override { return &m_hide; }

private:
    struct TopButton : CMenuTopButton {
        ~TopButton();
    };

    CMenuItem* AddItem(CMenuTopButton& top, const CMenuItem& item);
    void BuildItems(CMenuTopButton& top, HMENU menu, TiXmlElement* parent);
    HMENU BuildSubMenu(CMenuTopButton& top, const CPtrArray& items);
    void ReadToolBarPart(const CString& path, std::vector<CToolBarButton*>& buttons, double& size);
    CToolBarButton* LoadToolBarBtnInfo(const TiXmlElement* item, int group);
    CString Picture(const TiXmlElement* item, const char* attribute);

    const MachineUid m_machineUid;
    std::vector<std::unique_ptr<TopButton>> m_mainMenu;
    std::vector<std::unique_ptr<MenuButtonRecord>> m_buttons;
    std::vector<std::unique_ptr<CToolBarLogo>> m_logos;
    std::vector<std::string> m_imageUrls;  // pictures that the tool bars show from the web
    MenuButtonRecord m_close, m_max, m_restore, m_min, m_show, m_hide;
    WORD m_lastCommand = 0;
    int m_lastGroup = 0;
};
