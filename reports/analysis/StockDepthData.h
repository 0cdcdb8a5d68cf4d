/*
 * Declares the panel of finance figures and the formatter that turns them into text.
 */
#pragma once

#include <string>

#include "platform/mfc/GdiObjects.h"
#include "reports/analysis/SecurityPage.h"

// FormatDepthValue returns an empty text for any other kind, unless the value is zero.
enum DepthValueKind { DEPTH_PLAIN = 1, DEPTH_RATIO, DEPTH_AMOUNT };
std::string FormatDepthValue(int kind, double value);

// Sixteen finance figures of the current stock.
class CStockDepthData : public CSecurityPage<CDrawBase> {
public:
    CStockDepthData();
    int Draw(CDC* dc) override;

private:
    CRefresher::Load MakeLoad() override;
    void Forget() override { m_depth = {}; }

    common::DepthData m_depth;
    CFont m_labelFont;
};
