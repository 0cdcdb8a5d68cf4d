#pragma once

// All records that modules pass to each other. They need no library.
#include "common/CloudIndicators.h"
#include "common/CodeID.h"
#include "common/Connection.h"
#include "common/Kline.h"
#include "common/MarketAnalysis.h"
#include "common/Messages.h"
#include "common/QuoteDataCallBacker.h"
#include "common/Result.h"
#include "common/Server.h"
#include "common/TableQuote.h"
#include "common/TimeShare.h"
