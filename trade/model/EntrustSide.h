#pragma once

// The "entrust_bs" of a stock order.
enum EntrustSide { EntrustSide_None = 0, EntrustSide_Buy = 1, EntrustSide_Sell = 2 };
