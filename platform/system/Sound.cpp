#include "platform/system/Sound.h"

#include <string>

#include "platform/system/Files.h"
#include "platform/system/Process.h"
#include "platform/system/Sync.h"

bool PlaySoundFile(std::string_view file, bool wait) {
    if (!files::Exists(file))
        return false;
    for (const char* player : {"/usr/bin/pw-play", "/usr/bin/paplay", "/usr/bin/aplay"}) {
        const HANDLE playing = process::Start(player, {std::string(file)});
        if (!playing)
            continue;
        if (wait)
            WaitForSingleObject(playing, INFINITE);
        return CloseHandle(playing);
    }
    return false;
}
