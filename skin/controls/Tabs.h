#pragma once

#include <map>

#include "skin/engine/SkinBase.h"

namespace skin {

class CSkinTabCtrlSB : public CSkinBase {
public:
    using CSkinBase::CSkinBase;
    void SetItemImage(int tab, const std::string& picture) { m_pictures[tab] = picture; }

protected:
    ~CSkinTabCtrlSB() override;
    void ApplySkin() override;
    bool Paints() const override;
    void Paint(HDC dc, const RECT& client) override;

private:
    RECT TabRect(int tab) const;
    void DrawContent(HDC dc, int tab, const RECT& rect, bool isChosen) const;

    std::map<int, std::string> m_pictures;
};

}  // namespace skin
