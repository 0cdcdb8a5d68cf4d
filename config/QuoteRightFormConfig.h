#pragma once

#include "platform/Types.h"
#include "platform/text/CString.h"

// The forms at the right of a quote page: a grid of cells, each a caption or a quote field.
// Everything lives as long as the settings library.
class IQXQuoteRightFormCell {
public:
    virtual const char* GetCaption() = 0;
    virtual int GetCellBorderMask() = 0;
    virtual int GetFieldId() = 0;
    virtual int GetFormatUnit() = 0;
    virtual int GetItemId() = 0;
    virtual int GetFormatDecimal() = 0;
    virtual int GetFormatTextMask() = 0;
    virtual const char* GetColorWith() = 0;  // null when empty
    virtual int GetTextFontMask() = 0;
    virtual int GetTextColorMask() = 0;
    virtual int GetItemMask() = 0;
    virtual int GetNeedRedraw() = 0;
    virtual double GetWidthRatio() = 0;
    virtual CString GetTextOutputFormat() = 0;

protected:
    ~IQXQuoteRightFormCell() = default;
};

class IQXQuoteRightFormColumn {
public:
    virtual int GetCellCount() = 0;
    virtual IQXQuoteRightFormCell* GetCell(int index) = 0;  // null also for an empty place

protected:
    ~IQXQuoteRightFormColumn() = default;
};

class IQXQuoteRightForm {
public:
    virtual int GetRowMinHeight() = 0;
    virtual int GetFixColCount() = 0;
    virtual int GetColumnCount() = 0;
    virtual int GetRowCount() = 0;
    virtual int GetAlgorithmType() = 0;
    virtual int GetInitColumnCount() = 0;
    virtual IQXQuoteRightFormColumn* GetColumn(int index) = 0;

protected:
    ~IQXQuoteRightForm() = default;
};

class IQXQuoteRightFormConfig {
public:
    virtual IQXQuoteRightForm* GetForm(const char* name) = 0;
    virtual BOOL IsTextSelectField(int fieldId) = 0;

protected:
    ~IQXQuoteRightFormConfig() = default;
};
