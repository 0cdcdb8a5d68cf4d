#pragma once

#include "trade/model/DataList.h"

// Holds the rows of a query of the local database. It begins empty, and ends by Release.
class CSqlite3QueryData : public CDataList {};
