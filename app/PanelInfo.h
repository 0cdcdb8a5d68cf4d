#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "platform/Types.h"
#include "platform/text/CString.h"

class TiXmlDocument;
class TiXmlElement;

enum class PanelKind { None = 0, Inline = 1, Popup = 2, Docking = 3, Reserved = 4 };

// A place in the main window where a layout is shown, and the other places that it can be moved to.
// Position letters: M page, P pop-up, D none; else a docking pane: L R T B side, F fixed, X along the whole edge.
struct PanelInfo {
    struct Position {
        CString letters;
        CSize size{0, 0};
    };

    CString name;
    CString caption;
    CString layout;
    CString grant;  // "T": belongs to the separate trading client
    bool maximize = false;
    Position position;
    std::vector<Position> others;

    static PanelKind KindOf(const CString& letters);
    PanelKind GetKind() const { return KindOf(position.letters); }
    PanelKind GetLastOtherKind() const { return others.empty() ? GetKind() : KindOf(others.back().letters); }
    bool HasPosition(PanelKind kind) const;
    bool HasLetter(char upperCase) const;  // at the current position
    bool SetSizeForPosition(PanelKind kind, CSize size);
    bool SwitchPosition(PanelKind kind);  // the old position becomes the last of the others
};

// The panels that the installation describes.
class CPanelInfoManager {
public:
    void Load(TiXmlDocument& sysconfig);
    PanelInfo* Find(const CString& name);

private:
    std::map<std::string, std::unique_ptr<PanelInfo>> m_panels;
};
