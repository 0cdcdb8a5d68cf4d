#include "peers/web/BrokerPrograms.h"

namespace peers {

// It puts a program and its entry in the desktop's menu into the user's data folder. The program notes each start.
constexpr char c_installer[] = R"(
data=${XDG_DATA_HOME:-$HOME/.local/share}
folder=$data/velmora-played-brokers
mkdir -p "$folder" "$data/applications" || exit 1
cat >"$folder/$program" <<'END'
#!/bin/sh
echo "started $*" >>"$0.log"
[ -z "$DISPLAY" ] || exec xmessage -center -timeout 10 "A played broker's program: ${0##*/}"
END
chmod +x "$folder/$program"
printf '[Desktop Entry]\nType=Application\nNoDisplay=true\nName=%s\nExec="%s"\n' "$name" "$folder/$program" \
  >"$data/applications/$name.desktop"
)";

void AddBrokerPrograms(WebServer& server) {
    const std::pair<std::string, std::string> brokers[] = {
        {"moni", u8"模拟证券"}, {"ceshi", u8"测试证券"}, {"yanshi", u8"演示证券"}, {"shiyan", u8"试验证券"}};
    for (const auto& [program, name] : brokers) {
        const WebReply installer{"#!/bin/sh\nprogram=" + program + " name=" + name + c_installer,
                                 "application/octet-stream"};
        server.Add("/brokers/" + program + "/setup", [installer](const WebRequest&) { return installer; });
    }
}

}  // namespace peers
