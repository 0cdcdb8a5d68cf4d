/*
 * Answers each notification with 0, whatever kind and parameter it gets.
 */
#include "formula/service/IndexNotify.h"

int SendIndexNotify(int, void*) { return 0; }
