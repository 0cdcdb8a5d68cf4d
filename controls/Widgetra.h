#pragma once

// Other modules link against this library and use its classes directly.
#define WIDGETRA_API __attribute__((visibility("default")))
