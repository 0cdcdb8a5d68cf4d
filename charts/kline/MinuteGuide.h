#pragma once

// Shows a new user the picture that explains the minute chart, once in a run.
void ShowMinuteGuideOnce();
