#pragma once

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
