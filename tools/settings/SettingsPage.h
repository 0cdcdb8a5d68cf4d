#pragma once

#include "platform/mfc/PropertySheet.h"
#include "skin/Facette.h"
#include "tools/core/Services.h"

// A page of the settings sheet. Its controls only collect; Apply writes what differs.
class CSettingsPage : public CPropertyPage {
public:
    using CPropertyPage::CPropertyPage;

protected:
    virtual void Fill() = 0;
    virtual bool Apply() = 0;  // false: the sheet stays open

    // One message for each settings object, as the pages handle one kind of change a message.
    template <class Settings>
    static void Publish(Settings& settings) {
        if (!settings.IsModified())
            return;
        TellSettingsChanged();
        settings.Save();
    }

private:
    BOOL OnInitDialog() override {
        CPropertyPage::OnInitDialog();
        Fill();
        SetModified(FALSE);
        Facette_Init(m_hWnd, TRUE);
        return TRUE;
    }
    BOOL OnApply() override { return !m_hWnd || Apply(); }
};

inline constexpr int c_pageWidth = 290, c_pageHeight = 200;
