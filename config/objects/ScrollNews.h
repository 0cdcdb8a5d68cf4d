#pragma once

#include "config/ScrollNews.h"
#include "config/core/ConfigObject.h"

class CQxScrollNews final : public CConfigObject<IQxScrollNews> {
public:
    using CConfigObject::CConfigObject;

    int GetShowIndex() override { return Value("/Status/ShowIndex"); }
    int GetRedGreen() override { return 0; }
    int GetShortWizard() override { return 0; }
    int GetAlter() override { return Value("/Status/Alter"); }
    int GetShowKeyBoard() override { return Value("/Status/ShowKeyBoard"); }
    int GetShowTwoIndex() override { return Value("/Status/ShowTwoIndex"); }
    int GetShowThirdIndex() override { return Value("/Status/ShowThirdIndex"); }
    int GetShowFourthIndex() override { return Value("/Status/ShowFourthIndex"); }
    int GetOpenIndexSetting() override { return Value("/Status/OpenIndexSetting"); }
    int GetShowIndexCheckBox() override { return Value("/Status/ShowIndexCheckBox"); }
    int GetScrollFixed() override { return Value("/ScrollNewsBar/ScrollFixed"); }
    int GetScrollMultiLine() override { return Value("/ScrollNewsBar/ScrollMultiLine"); }
    int GetShowScrollAlone() override { return Value("/ScrollNewsBar/ShowScrollAlone"); }
    int GetIndexPanelLeftOffset() override { return Value("/Status/IndexPanelLeftOffset"); }
    CString* GetStatusName(CString* out) override;
    int GetStatusScrollSpeed() override { return Value("/Status/scrollSpeed"); }
    int GetStockNames(CStringArray* out) override;
    int GetUpDownRate() override { return Value("/Status/UpDownRate"); }
    bool GetTotal(StatusNumber* out) override { return Number("/Status/Total", out); }
    int GetShowNewPrice() override { return Value("/Status/ShowNewPirce"); }
    int GetUpDown() override { return Value("/Status/UpDown"); }
    bool GetTotalCount(StatusNumber* out) override { return Number("/Status/TotalCount", out); }
    int GetIndexWidth() override { return Value("/Status/IndexWidth"); }
    int GetScrollSpeed() override { return Value("/ScrollNewsBar/ScrollSpeed"); }
    int GetScrollDirection() override { return Value("/ScrollNewsBar/ScrollDirection"); }
    int GetHorizonScrollWay() override { return Value("/ScrollNewsBar/HorizonScrollWay"); }
    int GetVerticalScrollWay() override { return Value("/ScrollNewsBar/VerticalScrollWay"); }
    int GetClickWay() override { return Value("/ScrollNewsBar/clickWay"); }
    void GetDynamicNews(CStringArray* out) override;
    int GetFirstListCodes(CStringArray* out) override { return Codes("FirstList", out); }
    int GetSecondListCodes(CStringArray* out) override { return Codes("SecondList", out); }
    int GetThirdListCodes(CStringArray* out) override { return Codes("ThirdList", out); }
    int GetFourthListCodes(CStringArray* out) override { return Codes("FourthList", out); }
    int GetCommStatusSiteDisplay() override { return Value("/Status/CommStatus", "sitedisplay"); }
    int SetShowThirdIndex(int value) override { return SetValue("/Status/ShowThirdIndex", value); }
    int SetShowFourthIndex(int value) override { return SetValue("/Status/ShowFourthIndex", value); }
    int SetScrollFixed(int value) override { return SetValue("/ScrollNewsBar/ScrollFixed", value); }
    int SetScrollMultiLine(int value) override { return SetValue("/ScrollNewsBar/ScrollMultiLine", value); }
    int SetStatusScrollSpeed(int value) override { return SetValue("/Status/scrollSpeed", value); }
    int SetScrollSpeed(int value) override { return SetValue("/ScrollNewsBar/ScrollSpeed", value); }
    int SetScrollDirection(int value) override { return SetValue("/ScrollNewsBar/ScrollDirection", value); }
    int SetHorizonScrollWay(int value) override { return SetValue("/ScrollNewsBar/HorizonScrollWay", value); }
    int SetVerticalScrollWay(int value) override { return SetValue("/ScrollNewsBar/VerticalScrollWay", value); }
    int SetClickWay(int value) override { return SetValue("/ScrollNewsBar/clickWay", value); }
    int SetFirstListCodes(CStringArray* pairs) override { return SetCodes("FirstList", *pairs); }
    int SetSecondListCodes(CStringArray* pairs) override { return SetCodes("SecondList", *pairs); }
    int SetThirdListCodes(CStringArray* pairs) override { return SetCodes("ThirdList", *pairs); }
    int SetFourthListCodes(CStringArray* pairs) override { return SetCodes("FourthList", *pairs); }
    int GetDateTimeMode() override;

private:
    int Value(const char* path, const char* attribute = "value");
    int SetValue(const char* path, int value);
    bool Number(const char* path, StatusNumber* out);
    int Codes(const char* list, CStringArray* out);
    int SetCodes(const char* list, const CStringArray& pairs);
};
