#pragma once

#include "controls/Widgetra.h"
#include "platform/mfc/CommonControls.h"
#include "platform/mfc/Containers.h"

// What the editors of cells share. Each tells its end to its owner by GVN_ENDLABELEDIT, closes and deletes itself.
class WIDGETRA_API InPlaceEditor {
public:
    void EndEdit(UINT lastKey = 0);
    void Close();  // without a word

protected:
    InPlaceEditor(CWnd& window, int row, int col, const CString& text)
        : m_initialText(text), m_window(window), m_row(row), m_col(col) {}
    virtual ~InPlaceEditor() = default;

    virtual void BeforeEnd(UINT lastKey) = 0;
    bool EndsOnKey(UINT message, WPARAM key, UINT endingMessage);

    CString m_initialText;
    bool m_endsOnArrows = false;

private:
    CWnd& m_window;
    int m_row, m_col;
    WPARAM m_pressedKey = 0;
    bool m_isEnded = false;
};

class WIDGETRA_API CInPlaceEdit : public CEdit, public InPlaceEditor {
public:
    CInPlaceEdit(CWnd* parent, const CRect& rect, DWORD style, UINT id, int row, int col, const CString& text,
                 UINT firstKey);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override { return message->message == WM_SYSCHAR; }
    void PostNcDestroy() override { delete this; }
    void BeforeEnd(UINT lastKey) override;

private:
    void GrowWithText();
};

class CInPlaceList;

class CComboEdit : public CEdit {
public:
    explicit CComboEdit(CInPlaceList& list) : m_list(list) {}

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    CInPlaceList& m_list;
};

class CInPlaceList : public CComboBox, public InPlaceEditor {
public:
    CInPlaceList(CWnd* parent, CRect rect, DWORD style, UINT id, int row, int col, const CStringArray& options,
                 const CString& text, UINT firstKey);

    int CalcDropWidth();
    CWnd* GetEdit() { return m_edit.m_hWnd ? &m_edit : nullptr; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    BOOL PreTranslateMessage(MSG* message) override { return message->message == WM_SYSCHAR; }
    void PostNcDestroy() override { delete this; }
    void BeforeEnd(UINT lastKey) override;

private:
    friend class CComboEdit;

    CComboEdit m_edit{*this};
};

class CInPlaceDateTime : public CDateTimeCtrl, public InPlaceEditor {
public:
    CInPlaceDateTime(CWnd* parent, const CRect& rect, DWORD style, UINT id, int row, int col, CTime& time,
                     UINT firstKey);

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;
    void PostNcDestroy() override { delete this; }
    void BeforeEnd(UINT) override { GetTime(m_time); }

private:
    CTime& m_time;  // the cell's, which closes its editor when it goes
};
