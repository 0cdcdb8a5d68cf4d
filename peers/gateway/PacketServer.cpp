/*
 * Plays servers that take logins as packets, and passes pushed messages to the clients that asked
 * for them. A PacketLine sorts a frame by its first bytes and answers from fixed data, with
 * loginCode as the result of a login that is otherwise right. It notes in "listening" and "user"
 * what its client has done, and PacketServer picks lines by these two in PushMessage and TakeOver.
 */
#include "peers/gateway/PacketServer.h"

#include <json/json.h>

#include <algorithm>

#include "peers/gateway/Line.h"
#include "peers/gateway/Message.h"

namespace peers {

using broker::Row;
using broker::Rows;

constexpr uint32_t c_level1 = 258, c_serverText = 259, c_level2 = 269, c_commodities = 288, c_culture = 291;
constexpr uint32_t c_otherLogins[] = {263, 264, 289, 292, 293};
constexpr uint32_t c_pushLogin = 101;
constexpr size_t c_packetHead = 20, c_plainBody = 136, c_pushHead = 9;
constexpr char c_level2User[] = "velmora", c_level2Password[] = "123456";
constexpr char c_informationPaths[] =
    "[财经要闻]\r\n国内财经=news/home\r\n国际财经=news/world\r\n"
    "[个股资料]\r\n公司概况=company/profile\r\n股东研究=\r\n";

// An answer begins like its request, so that type, serial and family come back.
static std::string AnswerPacket(std::string_view request, int result, const std::string& body = "") {
    std::string head(request.substr(0, 8));
    // Zeros fill the head up to 16 bytes, also after a request shorter than 8. With the result and
    // the length an answer's head is 24 bytes, 4 more than a request's.
    head.resize(16);
    return head + Little(static_cast<uint32_t>(result), 2) + Little(0, 2) + Little(body.size(), 4) + body;
}

// The descriptor counts a plain body in eights, any other by minus its length.
static bool IsBodyAsDescribed(std::string_view packet) {
    // The caller has made sure of the 20 bytes of head, or the size would wrap. A body of 136 may
    // say 17 or 65400, one of 40 just 65496.
    const size_t size = packet.size() - c_packetHead;
    const uint32_t descriptor = LittleAt(packet, 16, 2);
    return descriptor == static_cast<uint16_t>(-size) || (size == c_plainBody && descriptor == c_plainBody / 8);
}

static Json::Value ParsedJson(std::string_view text) try {
    Json::Value value;
    const bool isRead = Json::Reader().parse(text.data(), text.data() + text.size(), value);
    // Anything but an object becomes null, for which isMember says no; asked of an array or a
    // string it would throw.
    return isRead && value.isObject() ? value : Json::Value();
} catch (const Json::Exception&) {
    return {};
}

static Row Right(const char* service, const char* product) {
    return {{"error_no", 0},
            {"error_info", ""},
            {"vc_service_name", service},
            {"c_pro_status", 1},
            {"l_user_no", 90001},
            {"vc_User_Nickname", "模拟用户"},
            {"vc_Product_Name", product},
            {"l_pro_end_date", 20991231},
            {"l_date", 20240101}};
}

class PacketLine : public Line {
public:
    using Line::Line;

    // 0 is free to mean none: Line answers frames with number 0 itself and does not hand them to
    // OnFrame.
    uint32_t listening = 0;  // the number of the frame that asked for pushed messages
    std::string user;

private:
    void OnFrame(const Frame& frame) override {
        const std::string_view packet = frame.body;
        // The greeting and the push login are tested before the size, since they do not have the
        // 20-byte head. The server text is answered before the body is checked, so it comes for
        // any body.
        const uint32_t type = LittleAt(packet, 0, 2);
        if (packet.starts_with('{'))
            Listen(frame);
        else if (packet.starts_with('\x01') && LittleAt(packet, 1, 4) == c_pushLogin)
            Answer(frame.request, AnswerPacket(packet, IsPushLogin(packet) ? m_faults.loginCode : 1));
        else if (packet.size() < c_packetHead)
            Close();
        else if (type == c_serverText)
            Answer(frame.request, AnswerPacket(packet, 0).substr(0, 16) + "模拟行情服务器" + '\0');
        else if (!IsBodyAsDescribed(packet))
            Answer(frame.request, AnswerPacket(packet, 1));
        else
            Answer(frame.request, type == c_level2 ? LogInLevel2(packet) : LogIn(packet, type));
    }

    // Gets no answer: every frame that follows is a message.
    void Listen(const Frame& frame) {
        const Json::Value greeting = ParsedJson(frame.body);
        if (m_faults.loginCode || !greeting.isMember("user") || !greeting.isMember("terminal"))
            return Close();
        listening = frame.request;
    }

    static bool IsPushLogin(std::string_view packet) {
        return packet.size() >= c_pushHead && LittleAt(packet, 5, 4) == packet.size() - c_pushHead &&
               ParsedJson(packet.substr(c_pushHead)).isMember("userId");
    }

    std::string LogIn(std::string_view packet, uint32_t type) const {
        const bool hasPaths = type == c_level1 || type == c_commodities || type == c_culture;
        if (!hasPaths && std::ranges::count(c_otherLogins, type) == 0)
            return AnswerPacket(packet, 1);
        // Types from c_otherLogins succeed without a body; the paths are sent just with a login
        // that succeeds.
        return AnswerPacket(packet, m_faults.loginCode, hasPaths && !m_faults.loginCode ? c_informationPaths : "");
    }

    std::string LogInLevel2(std::string_view packet) {
        const std::optional<Rows> rows = UnpackRows(packet.substr(c_packetHead));
        // A body that is unreadable or has not exactly one row becomes an empty row, which fails
        // with 101 like a wrong password.
        const Row login = rows && rows->size() == 1 ? rows->front() : Row();
        const bool isKnown = login["vc_user"] == c_level2User && login["vc_user_pw"] == c_level2Password;
        // A right login takes the fault's code, and 0 leads on to success. The error stands both
        // in the packet's head and in the row.
        if (const int error = isKnown ? m_faults.loginCode : 101)
            return AnswerPacket(packet, error, PackRows({{{"error_no", error}, {"error_info", "用户名或密码错误"}}}));
        user = login["vc_user"];
        return AnswerPacket(packet, 0, PackRows({Right("level2", "上证Level-2"), Right("sz_level2", "深证Level-2")}));
    }
};

std::shared_ptr<Connection> PacketServer::Greet(int socket) {
    return std::make_shared<PacketLine>(m_loop, socket, faults);
}

bool PacketServer::PushMessage(const std::string& json) {
    bool heard = false;
    for (const auto& connection : Connections()) {
        auto& line = static_cast<PacketLine&>(*connection);
        if (line.listening)
            line.Push(line.listening, json);
        heard |= line.listening != 0;
    }
    return heard;
}

bool PacketServer::TakeOver(const std::string& user) {
    bool found = false;
    for (const auto& connection : Connections()) {
        auto& line = static_cast<PacketLine&>(*connection);
        // Lines without a Level-2 login have an empty user, so an empty name must not match them.
        // The loop goes on after a find, because several lines may have the same user.
        if (user.empty() || line.user != user)
            continue;
        line.TakeOver();
        found = true;
    }
    return found;
}

}  // namespace peers
