#pragma once

#include "config/QuoteSys.h"

// The settings of the quote system; null while the settings library is not loaded.
IQxQuoteSys* quoteSettings();
