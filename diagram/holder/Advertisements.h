#pragma once

// Notices that the advisory platform has for the user, each in a window that waits for an answer.
void ShowAdvertisements();
void ShowNewUserPicture();  // only to a new user
