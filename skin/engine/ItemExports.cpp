// The exported functions for drawn items: those of a window, and those on the items of lists, trees and headers.
#include <functional>

#include "skin/Facette.h"
#include "skin/controls/ListBox.h"
#include "skin/engine/Exports.h"
#include "skin/theme/Resources.h"

using namespace skin;

namespace {

using Desc = DirectUI_ItemDesc;
using Action = std::function<bool(DirectUI_Base& container)>;

Action SetValue(const char* id, const char* value) {
    return [=](DirectUI_Base& container) {
        DirectUI_Base* item = container.Find(Text(id), {Desc::IMAGE, Desc::TEXT});
        if (item)
            item->SetValue(Text(value));
        return item != nullptr;
    };
}

Action SetImage(const char* id, const char* path) {
    Resources().AddImageFile(Text(path));
    return SetValue(id, path);
}

Action SetVisible(const char* id, int visible) {
    return [=](DirectUI_Base& container) {
        DirectUI_Base* item = container.Find(Text(id));
        if (item)
            item->SetVisible(visible);
        return item != nullptr;
    };
}

Action Play(const char* id, int play) {
    return [=](DirectUI_Base& container) {
        DirectUI_Base* item = container.Find(Text(id), {Desc::ANIMATE});
        if (item)
            item->Play(play);
        return item != nullptr;
    };
}

Action Inside(Desc::Kind kind, const char* id, Action action) {
    return [=](DirectUI_Base& container) {
        DirectUI_Base* inner = container.Find(Text(id), {kind});
        return inner && action(*inner);
    };
}

Action InEvent(const char* id, Action action) {
    return Inside(Desc::EVENT_ITEM, id, std::move(action));
}

Action InDraw(const char* id, Action action) {
    return Inside(Desc::DRAW_ITEM, id, std::move(action));
}

int OnWindow(HWND window, int redraw, const Action& action) {
    return ChangeSkin(window, redraw, [&](CSkinBase& skin) { return action(skin.Items()); });
}

int OnList(HWND window, int redraw, const std::function<bool(CSkinItems&)>& change) {
    return ChangeSkin<CSkinItems>(window, redraw, [&](CSkinItems& list) { return list.DrawsItems() && change(list); });
}

int OnDrawItem(HWND window, ItemKey key, int redraw, const Action& action) {
    return OnList(window, redraw, [&](CSkinItems& list) {
        CSkinItemEntry* entry = list.FindEntry(key);
        return entry && entry->drawItem && action(*entry->drawItem);
    });
}

int OnProgress(HWND window, ItemKey key, int redraw, const std::function<void(CSkinItemEntry&)>& change) {
    return OnList(window, redraw, [&](CSkinItems& list) {
        CSkinItemEntry* entry = list.FindEntry(key);
        if (entry && entry->progress)
            change(*entry);
        return entry && entry->progress;
    });
}

int CreateProgress(HWND window, ItemKey key, const Layout& place, const char* name, int redraw) {
    return OnList(window, redraw, [&](CSkinItems& list) {
        const std::optional<CSkinElement> look = Resources().GetElement("progress", Text(name));
        CSkinItemEntry& entry = list.Entry(key);
        if (!look || entry.progress)
            return false;
        entry.progress = ProgressBar{*look};
        entry.progressPlace = place;
        return true;
    });
}

int ProgressPosition(HWND window, ItemKey key) {
    int position = -1;
    OnProgress(window, key, FALSE, [&](CSkinItemEntry& entry) { position = entry.progress->position; });
    return position;
}

int SetImageList(HWND window, HIMAGELIST images) {
    return ChangeSkin<CSkinItems>(window, FALSE, [&](CSkinItems& list) { list.Images() = images; });
}

int SetImageIndex(HWND window, ItemKey key, int image, bool needsList, int redraw) {
    return OnList(window, redraw, [&](CSkinItems& list) {
        if (needsList && !list.Images())
            return false;
        list.Entry(key).image = image;
        return true;
    });
}

ItemKey NodeKey(void* item) {
    return {reinterpret_cast<intptr_t>(item)};
}

ItemKey CellKey(int item, int column = 0) {
    return {item, column};
}

}  // namespace

// `where` leads from the window's items to the container; the rest are the ids on that way.
#define WINDOW_FUNCTIONS(Name, where, ...)                                                           \
    int Facette_DirectUI_Set##Name##Value(HWND window, __VA_ARGS__, const char* value, int redraw) { \
        const Action action = SetValue(id, value);                                                   \
        return OnWindow(window, redraw, where);                                                      \
    }                                                                                                \
    int Facette_DirectUI_Set##Name##Image(HWND window, __VA_ARGS__, const char* path, int redraw) {  \
        const Action action = SetImage(id, path);                                                    \
        return OnWindow(window, redraw, where);                                                      \
    }                                                                                                \
    int Facette_DirectUI_Set##Name##Visible(HWND window, __VA_ARGS__, int visible, int redraw) {     \
        const Action action = SetVisible(id, visible);                                               \
        return OnWindow(window, redraw, where);                                                      \
    }                                                                                                \
    int Facette_DirectUI_Set##Name##PlayAnimate(HWND window, __VA_ARGS__, int play) {                \
        const Action action = Play(id, play);                                                        \
        return OnWindow(window, TRUE, where);                                                        \
    }

WINDOW_FUNCTIONS(SubItem, action, const char* id)
WINDOW_FUNCTIONS(EventItemSubItem, InEvent(eventItem, action), const char* eventItem, const char* id)
WINDOW_FUNCTIONS(DrawItemSubItem, InDraw(drawItem, action), const char* drawItem, const char* id)
WINDOW_FUNCTIONS(DrawItemEventItemSubItem, InDraw(drawItem, InEvent(eventItem, action)), const char* drawItem,
                 const char* eventItem, const char* id)

#define ITEM_FUNCTIONS(Kind, key, ...)                                                                                \
    int Facette_##Kind##_CreateItemProgressCtrl(HWND window, __VA_ARGS__, int x, int y, int width, int height,        \
                                                const char* skinName, int redraw) {                                   \
        return CreateProgress(window, key, {x, x + width, y, y + height}, skinName, redraw);                          \
    }                                                                                                                 \
    int Facette_##Kind##_GetItemProgressPos(HWND window, __VA_ARGS__) {                                               \
        return ProgressPosition(window, key);                                                                         \
    }                                                                                                                 \
    int Facette_##Kind##_SetItemProgressPos(HWND window, __VA_ARGS__, int position, int redraw) {                     \
        return OnProgress(window, key, redraw, [&](CSkinItemEntry& entry) { entry.progress->position = position; });  \
    }                                                                                                                 \
    int Facette_##Kind##_SetItemProgressRange(HWND window, __VA_ARGS__, int minimum, int maximum, int redraw) {       \
        return OnProgress(window, key, redraw, [&](CSkinItemEntry& entry) {                                           \
            entry.progress->low = minimum;                                                                            \
            entry.progress->high = maximum;                                                                           \
        });                                                                                                           \
    }                                                                                                                 \
    int Facette_##Kind##_SetItemProgressCtrlVisible(HWND window, __VA_ARGS__, int visible, int redraw) {              \
        return OnProgress(window, key, redraw, [&](CSkinItemEntry& entry) { entry.isProgressVisible = visible; });    \
    }                                                                                                                 \
    int Facette_##Kind##_SetDrawItemSkin(HWND window, __VA_ARGS__, const char* drawItem, int redraw) {                \
        return OnList(window, redraw, [&](CSkinItems& list) { return list.SetDrawItemSkin(key, Text(drawItem)); });   \
    }                                                                                                                 \
    int Facette_##Kind##_SetDrawItemSubItemValue(HWND window, __VA_ARGS__, const char* id, const char* value,         \
                                                 int redraw) {                                                        \
        return OnDrawItem(window, key, redraw, SetValue(id, value));                                                  \
    }                                                                                                                 \
    int Facette_##Kind##_SetDrawItemSubItemImage(HWND window, __VA_ARGS__, const char* id, const char* path,          \
                                                 int redraw) {                                                        \
        return OnDrawItem(window, key, redraw, SetImage(id, path));                                                   \
    }                                                                                                                 \
    int Facette_##Kind##_SetDrawItemSubItemVisible(HWND window, __VA_ARGS__, const char* id, int visible,             \
                                                   int redraw) {                                                      \
        return OnDrawItem(window, key, redraw, SetVisible(id, visible));                                              \
    }                                                                                                                 \
    int Facette_##Kind##_SetDrawItemEventItemValue(HWND window, __VA_ARGS__, const char* eventItem, const char* id,   \
                                                   const char* value, int redraw) {                                   \
        return OnDrawItem(window, key, redraw, InEvent(eventItem, SetValue(id, value)));                              \
    }                                                                                                                 \
    int Facette_##Kind##_SetDrawItemEventItemImage(HWND window, __VA_ARGS__, const char* eventItem, const char* id,   \
                                                   const char* path, int redraw) {                                    \
        return OnDrawItem(window, key, redraw, InEvent(eventItem, SetImage(id, path)));                               \
    }                                                                                                                 \
    int Facette_##Kind##_SetDrawItemEventItemVisible(HWND window, __VA_ARGS__, const char* eventItem, const char* id, \
                                                     int visible, int redraw) {                                       \
        return OnDrawItem(window, key, redraw, InEvent(eventItem, SetVisible(id, visible)));                          \
    }

ITEM_FUNCTIONS(ListBox, CellKey(item), int item)
ITEM_FUNCTIONS(ListCtrl, CellKey(item, column), int item, int column)
ITEM_FUNCTIONS(TreeCtrl, NodeKey(item), void* item)
ITEM_FUNCTIONS(HeaderCtrl, CellKey(item), int item)

int Facette_ListBox_SetImageList(HWND window, HIMAGELIST images) {
    return SetImageList(window, images);
}

int Facette_ListCtrl_SetImageList(HWND window, HIMAGELIST images) {
    return SetImageList(window, images);
}

int Facette_TreeCtrl_SetImageList(HWND window, HIMAGELIST images) {
    return SetImageList(window, images);
}

int Facette_ListBox_SetImageListIndex(HWND window, int item, int image, int redraw) {
    return SetImageIndex(window, CellKey(item), image, true, redraw);
}

int Facette_ListCtrl_SetImageListIndex(HWND window, int item, int column, int image, int redraw) {
    return SetImageIndex(window, CellKey(item, column), image, true, redraw);
}

int Facette_TreeCtrl_SetImageListIndex(HWND window, void* item, int image, int redraw) {
    return SetImageIndex(window, NodeKey(item), image, false, redraw);
}

int Facette_ListBox_SetBackTransparent(HWND window, int transparent, int redraw) {
    return OnList(window, redraw, [&](CSkinItems& list) {
        list.Element().Set("alpha", std::to_string(transparent));
        return true;
    });
}

int Facette_TreeCtrl_SetBackTransparent(HWND window, int transparent, int redraw) {
    return Facette_ListBox_SetBackTransparent(window, transparent, redraw);
}

// Back to the height of the look, whatever the program names.
int Facette_ListBox_SetItemHeight(HWND window, int, int redraw) {
    return ChangeSkin<CSkinListBoxSB>(window, redraw, [&](CSkinListBoxSB& list) {
        list.ResetItemHeights();
        return list.DrawsItems();
    });
}
