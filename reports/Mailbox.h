#pragma once

#include "helpers/window/Mailbox.h"
