#include <algorithm>

#include "config/objects/MenuBar.h"
#include "helpers/text/Elements.h"
#include "platform/text/Gbk.h"

namespace {

int Style(const CString& name) {
    if (name == "dropdown")
        return CToolBarButton::dropDown;
    if (name == "separator")
        return CToolBarButton::separator;
    return name == "rolling_image" ? CToolBarButton::rollingImage : CToolBarButton::button;
}

}  // namespace

int CQxMenuBarCfg::GetToolBar(const CString& name, ToolBarRecord* out) {
    ReadToolBarPart("//" + name + "//ToolBarBegin", out->beginButtons, out->beginSize);
    ReadToolBarPart("//" + name + "//ToolBarEnd", out->endButtons, out->endSize);
    return static_cast<int>(out->beginButtons.size() + out->endButtons.size());
}

void CQxMenuBarCfg::ReleaseToolBar(ToolBarRecord* toolBar) {
    for (auto* buttons : {&toolBar->beginButtons, &toolBar->endButtons}) {
        for (const CToolBarButton* button : *buttons)
            delete button;
        buttons->clear();
    }
}

// Buttons inside group items are numbered two by two, on into the next group item. A button that stands alone has a
// number of its own, and the pairs begin anew behind it.
void CQxMenuBarCfg::ReadToolBarPart(const CString& path, std::vector<CToolBarButton*>& buttons, double& size) {
    TiXmlElement* part = m_file->FindBuiltInNode(path);
    if (!part)
        return;
    size = std::atof(TextOf(part, "size"));
    int group = ++m_lastGroup;
    int inGroup = 0;
    for (TiXmlElement* item : ChildrenOf(part, "Item")) {
        const auto members = ChildrenOf(item, "Item");
        for (const TiXmlElement* member : members) {
            buttons.push_back(LoadToolBarBtnInfo(member, group));
            if (++inGroup == 2) {
                group = ++m_lastGroup;
                inGroup = 0;
            }
        }
        if (members.empty()) {
            buttons.push_back(LoadToolBarBtnInfo(item, ++m_lastGroup));
            group = ++m_lastGroup;
            inGroup = 0;
        }
    }
}

// Pictures from the web are fetched into the folder of the others and found there by name.
CString CQxMenuBarCfg::Picture(const TiXmlElement* item, const char* attribute) {
    const CString picture = TextOf(item, attribute);
    if (picture.Left(4).CompareNoCase("http") != 0)
        return picture;
    if (std::ranges::find(m_imageUrls, picture.Str()) == m_imageUrls.end())
        m_imageUrls.push_back(picture.Str());
    return picture.Mid(picture.ReverseFind('/') + 1);
}

CToolBarButton* CQxMenuBarCfg::LoadToolBarBtnInfo(const TiXmlElement* item, int group) {
    auto* button = new CToolBarButton;
    button->kind = Style(TextOf(item, "style"));
    button->group = group;
    button->id = TextOf(item, "id");
    button->caption = TextOf(item, "caption");
    button->action = TextOf(item, "action");
    button->img = Picture(item, "img");
    button->imgOver = Picture(item, "imgOver");
    button->imgDown = Picture(item, "imgDown");
    button->imgDisable = Picture(item, "imgDisable");
    button->imgNewMsg = Picture(item, "imgNewMsg");
    button->imgOverNewMsg = Picture(item, "imgOverNewMsg");
    button->imgDownNewMsg = Picture(item, "imgDownNewMsg");
    button->imgDisableNewMsg = Picture(item, "imgDisableNewMsg");
    button->type = TextOf(item, "type");
    button->url = TextOf(item, "url");
    button->option = TextOf(item, "option");
    button->name = TextOf(item, "name");
    button->module_id = TextOf(item, "module_id");
    if (button->url.Find("[openid]") >= 0)
        button->url.Replace("[openid]", m_machineUid());
    if (button->kind != CToolBarButton::dropDown)
        return button;
    button->attach = TextOf(item, "attach");
    button->imgActive = Picture(item, "imgActive");
    button->imgDropDown = Picture(item, "imgDropDown");
    button->imgOverDropDown = Picture(item, "imgOverDropDown");
    button->imgActiveDropDown = Picture(item, "imgActiveDropDown");
    button->imgDownDropDown = Picture(item, "imgDownDropDown");
    button->imgDisableDropDown = Picture(item, "imgDisableDropDown");
    for (const std::string& param : text::Split(TextOf(item, "params").Str(), ","))
        button->params.push_back(param);
    return button;
}
