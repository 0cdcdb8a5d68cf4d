/*
 * Drives the web services over real sockets and checks the JSON they answer. Each test gets
 * running peers of its own from the fixture, sends requests through AskWeb or Ask, one connection
 * per request, and uses Command to bring about what a client cannot: a phone's login, an
 * advertisement, a fault. State is checked by asking again, so the order of requests within a test
 * matters.
 */
#include <gtest/gtest.h>
#include <stdlib.h>

#include <filesystem>

#include "peers/tests/Client.h"
#include "peers/web/WebServer.h"

class WebServices : public testing::Test {
protected:
    // An empty body makes a GET, any other a POST, so a POST without arguments has to pass "{}". A
    // reply without the blank line that ends its headers gives a null value, which the tests of
    // faults look for.
    Json::Value Ask(int port, const std::string& path, const std::string& body = "") {
        TestClient client(port);
        client.Send((body.empty() ? "GET " : "POST ") + path +
                    " HTTP/1.1\r\nHost: x\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body);
        // Closing only the sending half tells the server that no further request comes, while the
        // reply can still be read.
        shutdown(client.Socket(), SHUT_WR);
        const std::string reply = client.Text();
        const size_t end = reply.find("\r\n\r\n");
        return end == reply.npos ? Json::Value() : peers::WebRequest{.body = reply.substr(end + 4)}.Json();
    }
    Json::Value AskWeb(const std::string& path, const std::string& body = "") {
        return Ask(running.Ports().web, path, body);
    }

    RunningPeers running;
};

TEST_F(WebServices, LogsIn) {
    const Json::Value login = AskWeb("/user/login", R"({"account":"13800000000","password":"velmora"})")["data"];
    EXPECT_EQ(login["userId"], "80000001");
    EXPECT_EQ(AskWeb("/user/login", R"({"account":"13800000000","password":"x"})")["code"], 1001);
    EXPECT_EQ(AskWeb("/user/loginByCode", R"({"phone":"13800000000","code":"123456"})")["code"], 0);
    // Left without its closing quote and brace, which each use below appends.
    const std::string token = R"({"token":")" + login["token"].asString();
    EXPECT_EQ(AskWeb("/user/quoteToken", token + "\"}")["data"]["quoteToken"].asString().size(), 32u);
    EXPECT_EQ(AskWeb("/user/quoteToken", R"({"token":"0"})")["code"], -2);
    EXPECT_EQ(running.Command("end-logins"), "ok");
    EXPECT_EQ(AskWeb("/user/quoteToken", token + "\"}")["code"], -2);
    // Text that is not JSON fails like a wrong password, whereas valid JSON that is no object gets
    // 400.
    EXPECT_EQ(AskWeb("/user/login", "{")["code"], 1001);
    EXPECT_EQ(AskWeb("/user/login", "[1]")["code"], 400);
}

TEST_F(WebServices, APhoneScansAPictureOnce) {
    const std::string id = AskWeb("/user/qrCode", "{}")["data"]["uuid"].asString();
    const std::string question = R"({"uuid":")" + id + "\"}";
    EXPECT_EQ(AskWeb("/user/qrCodeState", question)["data"]["state"], "NOSCAN");
    EXPECT_EQ(running.Command("phone LOGIN"), "ok");
    // The first question after the phone's login carries the user and uses the picture up: the
    // same question later gives EXPIRE.
    const Json::Value user = AskWeb("/user/qrCodeState", question)["data"]["userResponse"];
    EXPECT_EQ(AskWeb("/user/authority", R"({"ucId":")" + user["ucId"].asString() + R"(","token":")" +
                                            user["token"].asString() + "\"}")["data"]["userId"],
              "80000001");
    EXPECT_EQ(AskWeb("/user/qrCodeState", question)["data"]["state"], "EXPIRE");
}

TEST_F(WebServices, AnAdvertisementIsGoneWhenItWasRead) {
    const auto notices = [this] { return AskWeb("/adPop/MessageReferenceApi/appAllTypeDialog", "{}")["body"]; };
    EXPECT_TRUE(notices().empty());
    EXPECT_EQ(running.Command("advertise 1"), "ok");
    EXPECT_TRUE(notices()["imgDialog"].isObject());
    // Recording type 2 takes away the image only; the text from the same command must stay.
    EXPECT_TRUE(AskWeb("/adPop/MessageReferenceApi/insertDialogRecord", R"({"dialogType":"2"})")["body"].asBool());
    EXPECT_FALSE(notices().isMember("imgDialog"));
    EXPECT_TRUE(notices()["textDialog"].isObject());
}

TEST_F(WebServices, KeepsGroups) {
    // The body holds just the members after userId; the braces and the comma are added here.
    const auto change = [this](const char* path, const char* body) {
        return AskWeb(std::string("/self/group/") + path, std::string(R"({"userId":"u",)") + body + "}")["code"]
            .asInt();
    };
    EXPECT_EQ(change("add", u8R"("name":"科技")"), 0);
    EXPECT_NE(change("add", u8R"("name":"科技")"), 0);
    EXPECT_EQ(
        change("addStocks", u8R"("group":"科技","codes":["600000.SH.stock","000001.SZ.stock","600000.SH.stock"])"), 0);
    EXPECT_EQ(change("moveStocks", u8R"("from":"科技","to":"默认分组","codes":["600000.SH.stock"])"), 0);
    EXPECT_NE(change("deleteStocks", R"("group":"none","codes":[])"), 0);
    const Json::Value groups = AskWeb("/self/group/list", R"({"userId":"u"})")["data"]["groups"];
    // Group 0 is the default one, which a new user already has. 600000 was added twice and moved
    // once, so a copy stored twice and moved singly would show up as a size of 2.
    EXPECT_EQ(groups[1]["codes"].size(), 1u);
    EXPECT_EQ(groups[1]["codes"][0], "000001.SZ.stock");
    EXPECT_EQ(AskWeb("/self/group/list", R"({"userId":"other"})")["data"]["groups"].size(), 1u);
}

TEST_F(WebServices, WhatGetsNoAnswerChangesNothing) {
    const std::string change = R"({"userId":"u","name":"lost"})";
    for (const std::string fault : {"web silent 1", "web swallow-next add", "web fail add 500", "web close"}) {
        // Opened and used before the fault begins, so the add travels over a connection that
        // already stands, even when the fault is "web close".
        TestClient standing(running.Ports().web);
        const auto ask = [&](const std::string& path) {
            standing.Send("POST /self/group/" + path + " HTTP/1.1\r\nContent-Length: " + std::to_string(change.size()) +
                          "\r\n\r\n" + change);
        };
        ask("list");
        EXPECT_EQ(running.Command(fault), "ok");
        ask("add");
        // The connection is read out before the faults are lifted; otherwise the add might still
        // be handled by a server that is well again.
        shutdown(standing.Socket(), SHUT_WR);
        standing.Text();
        running.Command("web well");
        running.Command("web open");
        EXPECT_EQ(AskWeb("/self/group/list", change)["data"]["groups"].size(), 1u) << fault;
    }
}

TEST_F(WebServices, KeepWhatUsersChangeForTheNextTime) {
    // A writable array, as mkdtemp replaces the X's in place; remove_all later needs the resulting
    // name.
    char folder[] = "/tmp/peers-test-XXXXXX";
    const std::string file = std::string(mkdtemp(folder)) + "/users.json";
    {
        // The inner scope ends the first instance before the next one starts on the same file, so
        // the group can only come from what was saved.
        RunningPeers first(file);
        Ask(first.Ports().web, "/self/group/add", R"({"userId":"u","name":"kept"})");
    }
    RunningPeers next(file);
    const Json::Value groups = Ask(next.Ports().web, "/self/group/list", R"({"userId":"u"})")["data"]["groups"];
    EXPECT_EQ(groups[1]["name"], "kept");
    std::filesystem::remove_all(folder);
}

TEST_F(WebServices, TellReferenceDataAndTheOwnIndex) {
    const Json::Value basic = AskWeb("/sjzData/getBasicData")["data"];
    for (const char* section : {"stock", "fund", "index", "bond", "block"})
        EXPECT_GT(basic[section].size(), 15u) << section;
    EXPECT_GT(AskWeb("/sjzData/getStockFinance?code=600000.SH")["data"]["total_shares"].asDouble(), 1e9);
    EXPECT_EQ(AskWeb("/sjzData/getStockFinance?code=000001.SH")["code"], 404);
    const int extended = running.Ports().extended;
    // The dates span 34 years, so it is the limit that sets the size to 300.
    EXPECT_EQ(
        Ask(extended, "/getKsvValue",
            R"({"classiCode":"KSV002","periodType":"6","limit":300,"startTime":"1990-01-01","endTime":"2024-06-19"})")
            ["data"]
                .size(),
        300u);
    EXPECT_GE(Ask(extended, "/getKsvValueTime", R"({"mCiCode":"KSV002","mlDate":"20240619"})")["data"]["dataEx"].size(),
              31u);
    EXPECT_EQ(Ask(extended, "/getKsvValuePrice")["data"]["index_code"], "KSV002");
}

TEST_F(WebServices, FailOnCommand) {
    // The count of 1 spoils a single reply, and Ask turns what is left of it into a null value.
    running.Command("web damage 1");
    EXPECT_TRUE(AskWeb("/sjzData/getTradeDays").isNull());
    running.Command("web cut 1");
    EXPECT_TRUE(AskWeb("/sjzData/getTradeDays").isNull());
    running.Command("web refuse-requests 7");
    EXPECT_EQ(AskWeb("/sjzData/getTradeDays")["code"], 7);
}
