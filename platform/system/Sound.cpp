#include "platform/system/Sound.h"

#include <string>

#include "platform/system/Process.h"
#include "platform/system/Sync.h"
#include "platform/system/Thread.h"

// A desktop may have players for other sound servers than its own. They fail, but the second would wait for ever where
// the first is right.
static void Play(const std::string& file) {
    for (const char* player : {"/usr/bin/paplay", "/usr/bin/pw-play", "/usr/bin/aplay"}) {
        const HANDLE playing = process::Start(player, {file});
        if (!playing)
            continue;
        WaitForSingleObject(playing, INFINITE);
        const bool isPlayed = process::ExitCode(playing) == 0;
        CloseHandle(playing);
        if (isPlayed)
            return;
    }
}

void PlaySoundFile(std::string_view file) {
    CloseHandle(StartThread("Sound", [file = std::string(file)] { Play(file); }));
}
