#pragma once

// A command of the program's menus and buttons, "Panelox.SkyMap". It works through the windows that listen.
void RunMenuCommand(const char* command, const char* param);
