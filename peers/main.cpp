/*
 * Reads the options, starts the servers and serves until a signal or the end of the parent program
 * stops them. The clock and the ports must be settled before Peers is built, since it takes them
 * from the options. A detached thread waits for the end and calls Stop, while the main thread
 * stays in Run. The exit status is 0 after serving, 2 for wrong options and 1 when starting or
 * serving fails.
 */
#include <pthread.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <exception>
#include <string>
#include <thread>

#include "peers/Installation.h"
#include "peers/Peers.h"

// The option loop in main does not read this text, so a new option has to be entered in both
// places.
constexpr char c_usage[] =
    "peers: plays the servers that the client talks to, on this machine.\n"
    "  --clock TIME           begin at 10:00:00 (the default) or at \"2024-06-20 09:14:50\"\n"
    "  --installation FOLDER  take free ports and write them into this copy of an installation\n"
    "  --late MS              answer late from the start\n"
    "  --market full          5,500 stocks, 600 blocks and 20,000 bonds, as many as the real market has\n"
    "  --release FOLDER       offer the release that drivers/release has packed there\n"
    "  --keep FILE            keep there what users change\n"
    "Prints the port for commands and \"ready\", and serves until it is ended. Ports: 9101 and 9102 quotes, 9103\n"
    "blocks, 9104 extended market, 9105 web services, 9107 messages, 9108 market analysis, 9106 commands, one a line,\n"
    "for one server (quote, quote2, block, extended, web, message, analysis) or for all:\n"
    "  [SERVER] refuse-login CODE | refuse-requests CODE | late MS | copies N | swap 1 | compress 1 | split BYTES |\n"
    "           silent 1 | damage N | cut N | drop | close | open | well | clients\n"
    "  [SERVER] refuse-next KIND N | swallow-next KIND N (just the next N questions of a kind: bars, minutes, trades,\n"
    "           auction, events, costs, tables; of the web services the last word of the path, as in moneyFlow)\n"
    "  web fail KIND STATUS (every question of the kind gets that HTTP status, 400 or 500 as it may be; 0 ends it)\n"
    "  What gets no answer changes nothing, but with cut it does. A closed web server answers no standing line "
    "either.\n"
    "  skip MINUTES (the clock jumps; clients learn it when they log in again, so drop comes next; a night without\n"
    "           servers is close, drop, skip 1440, open)\n"
    "  Overnight, told before the clock jumps: ex-right CODE BONUS DIVIDEND (600000.SH 0.3 0.5, per share) |\n"
    "  rename CODE NAME | delist CODE | holiday (the next trading day is none, and nobody knows before)\n"
    "  subscriptions | phone SCAN | phone LOGIN | phone EXPIRE | account-status 700 | announce 1 | new-user 1\n"
    "  questionnaire 1 | questionnaire 2 | orders COUNT | advertise 1 | end-logins (all must log in again)\n"
    "  notice COLUMN (15 watch, 16 link, 29 security, 59 report, -1 forced quit)\n"
    "9109 and 9110, the server \"gateway\": the broker, and the logins by packet. They need --installation, which "
    "gets\n"
    "their certificate.\n"
    "  broker match 0 | fill NO AMOUNT PRICE | cancel NO | reject NO\n"
    "  broker hold-cancels 1 (until cancel NO or refuse-cancel NO) | part-cancelled 0 (partly dealt orders end as 6 "
    "too)\n"
    "  broker lose N | ignore N (orders taken or not, then the line is cut) | other N | broken N (answers)\n"
    "  broker dateless 1 (its rows do not tell their day) | markless 1 (nor the client's marks of orders)\n"
    "  broker push late MS | push twice | push mixed | well (ends all these faults)\n"
    "  broker next-day (begins now: the broker's numbers begin anew, the servers' clock goes on)\n"
    "  broker terminal ACCOUNT (station and address of its login) | offline ACCOUNT | password ACCOUNT NEW\n"
    "  broker place ACCOUNT CODE buy PRICE AMOUNT | old N | anew (an empty day)\n"
    "  broker orders (of today: mark,account,code,side,price,amount,status,number,dealt; for each)\n"
    "  price CODE VALUE (600000, 000001.SH, IF2409; 0 lets it go) | push JSON\n"
    "Trading accounts, password 123456: 10001 stocks (site 1), 20001 futures (2), 30001 operator (3), 50001 two fund\n"
    "accounts (5); velmora for Level-2.\n"
    "Accounts: 13800000000 or velmora, 13900000000 or second; password velmora, code 123456.\n";

int main(int count, char** arguments) {
    peers::Options options;
    std::string clock = "10:00:00", installation;
    // Options come in pairs of name and value, hence the step of two. A missing value is taken as
    // empty, which no branch accepts, so a lone --late ends at the usage text.
    for (int i = 1; i < count; i += 2) {
        const std::string name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        if (name == "--clock" && !value.empty()) {
            clock = value;
        } else if (name == "--installation" && !value.empty()) {
            installation = value;
        } else if (name == "--late" && !value.empty()) {
            options.late = std::atoi(value.c_str());
        } else if (name == "--market" && value == "full") {
            options.size = peers::MarketSize::Full;
        } else if (name == "--release" && !value.empty()) {
            options.release = value;
        } else if (name == "--keep" && !value.empty()) {
            options.keptFile = value;
        } else {
            // Help that was asked for goes to stdout with status 0. An unknown name or a missing
            // value sends the same text to stderr with status 2.
            fputs(c_usage, name == "--help" ? stdout : stderr);
            return name == "--help" ? 0 : 2;
        }
    }
    // Parsed after the loop, so the last of several --clock options decides. A time without a date
    // falls on the first day of the calendar.
    if (!peers::Clock::Parse(clock, options.start)) {
        fprintf(stderr, "peers: no time: %s\n", clock.c_str());
        return 2;
    }
    // The addresses are written into the installation afterwards, so the ports need not be the
    // usual ones and can differ from run to run.
    if (!installation.empty())
        options.ports = peers::Ports::Free();

    // The signals that end the program are taken by a thread of their own.
    sigset_t ending;
    // Blocked before Peers and the waiting thread exist, because new threads inherit the mask. In
    // a thread that does not block them, these signals would end the process at once by their
    // default action, and Stop would not be called.
    sigemptyset(&ending);
    sigaddset(&ending, SIGTERM);
    sigaddset(&ending, SIGINT);
    pthread_sigmask(SIG_BLOCK, &ending, nullptr);
    try {
        peers::Peers servers(options);
        // The ports are asked of the built servers, so the order is to build, to write the
        // addresses and only then to serve. An installation that cannot take them ends the program
        // before "ready" is printed.
        if (!installation.empty() && !peers::WriteAddresses(installation, servers.TakenPorts())) {
            fprintf(stderr, "peers: %s is no fresh copy of an installation\n", installation.c_str());
            return 1;
        }
        // Servers played for one installation end with the program that started them.
        const bool isHelper = !installation.empty();
        // The parent's number is taken here, when the thread is made, to be compared with later
        // ones. The thread uses the servers and the signal set by reference, so both have to
        // outlive its work.
        std::thread([&ending, &servers, isHelper, parent = getppid()] {
            const timespec second{1, 0};
            // Waits a second at a time. A signal returns its positive number and ends the loop; a
            // timeout returns -1 and lets the parent be checked. When the parent has ended, the
            // system assigns another one, so getppid changes and a helper stops within about a
            // second. Without an installation only a signal ends the loop.
            while (sigtimedwait(&ending, nullptr, &second) < 0 && (!isHelper || getppid() == parent)) {
            }
            servers.Stop();
        }).detach();
        printf("Commands are taken at port %d.\nready\n", servers.TakenPorts().control);
        // Into a pipe stdout is fully buffered, so without this a program waiting for "ready"
        // would not see it while Run is serving.
        fflush(stdout);
        servers.Run();
    } catch (const std::exception& error) {
        fprintf(stderr, "peers: %s\n", error.what());
        return 1;
    }
    return 0;
}
