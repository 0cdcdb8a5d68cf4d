#include "platform/display/Application.h"
#include "platform/mfc/App.h"

int main(int argc, char** argv) {
    return display::RunApplication(argc, argv, AfxWinMain);
}
