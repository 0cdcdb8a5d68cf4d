#include <gmock/gmock.h>

#include "platform/display/Application.h"

// The first thread shows the windows; the tests run on the program's.
int main(int argc, char** argv) {
    testing::InitGoogleMock(&argc, argv);
    return display::RunApplication(argc, argv, [] { return RUN_ALL_TESTS(); });
}
