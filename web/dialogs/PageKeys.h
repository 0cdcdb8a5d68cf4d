#pragma once

#include "app/Verbs.h"
#include "keyboard/Keyboard.h"
#include "outside/hostora/FindService.h"

// What is searched where a page is shown.
inline constexpr uint16_t c_commandsBlocksSecurities = 11;

// Offers a key that a page did not use to the keyboard wizard. True: it took the key.
inline bool OfferKeyToWizard(HWND window, const MSG* message) {
    auto* wizard = message->message == WM_KEYDOWN ? FindService<IKeyboard>("KeyBoard.KeyBoard") : nullptr;
    const KeyboardAttachInfo attachInfo{
        .owner = window, .focusBack = window, .searchFlags = c_commandsBlocksSecurities};
    return wizard && wizard->Attach(&attachInfo) && wizard->PreTranslateKey(message, 1);
}

// Function keys that a page did not use lead on from it, as they do from every page of the main view.
inline bool LeadOnByKey(const MSG* message) {
    const WPARAM key = message->wParam;
    const bool isF10 = message->message == WM_SYSKEYDOWN && key == VK_F10;
    if (!isF10 && (message->message != WM_KEYDOWN || key < VK_F1 || key > VK_F9))
        return false;
    TellWindows(LINKAGE_KEY, {{"keydown_value", std::to_string(key)}});
    return true;
}
