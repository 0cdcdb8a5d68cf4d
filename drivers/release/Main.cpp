/*
 * Makes signing keys, packs a program folder into an update release or signs one file, as the
 * first argument says. Every path is made absolute before it is passed on. The exit status is 0
 * when the job succeeds, 1 when it fails, and 2 with the usage text when the command or its
 * argument count does not fit.
 */
#include <cstdio>
#include <filesystem>

#include "platform/system/Paths.h"
#include "platform/text/Convert.h"
#include "update/files/Signature.h"
#include "update/release/UpdateReleaseBase.h"

constexpr char c_usage[] =
    "release keys PRIVATE PUBLIC                        makes the private key, unless it exists, and the public one\n"
    "release pack PRIVATE SOURCE FOLDER VERSION [KIND]  kind: 1 silent, 2 asked, 3 forced; more in config.xml\n"
    "release sign PRIVATE FILE                          for a flag file or a configuration manifest written by hand\n";

static std::string PathOf(const char* argument) {
    return paths::FromNative(std::filesystem::absolute(argument).string());
}

static bool Pack(int count, char** arguments) {
    UpdateReleaseBase packer;
    RELEASE_PARAM param;
    // The parameters are fetched after init, changed and handed back, so fields not set here keep
    // what the packer supplied.
    packer.init();
    packer.getReleaseParam(param);
    param.keyFile = PathOf(arguments[2]);
    param.sourceDir = PathOf(arguments[3]);
    param.releaseDir = PathOf(arguments[4]);
    param.version = arguments[5];
    if (count > 6)
        param.updateType = atoi(arguments[6]);
    if (param.autorun.IsEmpty())
        param.autorun = "Velmora.exe";
    packer.setReleaseParam(param);
    const ReturnResult result = packer.doRelease();
    puts(text::GbkToUtf8(result.message.Str()).c_str());
    return result.code == 1;
}

int main(int count, char** arguments) {
    const std::string command = count > 1 ? arguments[1] : "";
    if (command == "keys" && count == 4)
        return !update::MakeKeys(PathOf(arguments[2]), PathOf(arguments[3]));
    if (command == "sign" && count == 4)
        return !update::SignFile(PathOf(arguments[3]), PathOf(arguments[2]));
    // The count includes the program's name and the command: 6 leaves the four required operands,
    // and a seventh argument is KIND.
    if (command == "pack" && count >= 6)
        return !Pack(count, arguments);
    fputs(c_usage, stderr);
    return 2;
}
