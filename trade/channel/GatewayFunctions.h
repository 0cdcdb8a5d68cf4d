#pragma once

// The number by which a gateway knows a request. Requests that are not listed keep their own.
int GetGatewayFunctionNo(int requestNo);
