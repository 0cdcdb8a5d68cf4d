#pragma once

// Numbers in the string table.

// Section "trade"
constexpr int c_textAccepted = 10015;
constexpr int c_textLoginFailed = 10018;
constexpr int c_textLoggedInAlready = 10019;
constexpr int c_textNoCell = 10020;
constexpr int c_textLoggedIn = 10021;
constexpr int c_textNoChannel = 10022;
constexpr int c_textServerFault = 10023;
constexpr int c_textTimedOut = 10024;

// Section "quote"
constexpr int c_textCannotConnect = 10367;
constexpr int c_textLevel2Error = 10442;
constexpr int c_textReconnectFailed = 10443;
constexpr int c_textLoginRunning = 10499;
constexpr int c_textNoGatewayChannels = 10500;
constexpr int c_textNoServerChannels = 10502;
constexpr int c_textInfoPathSection = 10503;
constexpr int c_textFirstOtherSection = 10504;
constexpr int c_textLastOtherSection = 10510;
constexpr int c_textLevel2NoServerText = 10511;
constexpr int c_textLevel2Unanswered = 10512;
constexpr int c_textLevel2NotPacked = 10513;

// Section "system"
constexpr int c_textHintCaption = 10064;
