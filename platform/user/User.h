#pragma once

// Everything that a program says to its windows.
#include "platform/user/Answers.h"
#include "platform/user/Clipboard.h"
#include "platform/user/ControlNumbers.h"
#include "platform/user/Dialog.h"
#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/Message.h"
#include "platform/user/Numbers.h"
#include "platform/user/Paint.h"
#include "platform/user/Resources.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
