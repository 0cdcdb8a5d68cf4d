#pragma once

#include "trade/model/Request.h"

// A new request of the class that belongs to the number; a query over days for a number that has none. Never null.
IBaseParam* NewRequest(int number);

// Whether the request only takes back an order or a plan of orders.
bool IsCancellation(int number);

// A new, empty list of the class in which the answer to the number arrives; a plain one for most.
IDataList* NewAnswerList(int number);

// Owns a new request by one of its faces. When it has no such face it is released, and the result is null.
template <class Face>
Held<Face> RequestAs(IBaseParam* request) {
    Face* face = dynamic_cast<Face*>(request);
    if (request && !face)
        request->Release();
    return Held<Face>(face);
}
