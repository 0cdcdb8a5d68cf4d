/*
 * Exports marked classes even where symbols are hidden by default.
 */
#pragma once

#define PLOTBASE_API __attribute__((visibility("default")))
