#pragma once

#include <optional>

#include "peers/broker/Desks.h"

namespace peers::broker {

struct Answer {
    Rows rows;
    std::string failure;  // not empty: the request was not served at all
};

// The broker as its gateway and the control port see it. Lines are known by numbers above 0.
class Broker {
public:
    explicit Broker(Market& market);

    struct Login {
        Rows rows;
        int endedLine = 0;  // on which the account was until now
    };
    static bool IsLogin(int function);
    Login LogIn(int function, const Row& request, int line);
    int LogOut(const std::string& account);  // as by a login elsewhere; the line that it was on, 0 for none

    Answer Serve(int function, const Row& request, int line);
    bool IsOrder(int function) const;
    // The account whose pushes a line asks for. Refuses like any request.
    const Account& Subscriber(const Row& request, int line);

    // Of the named contracts; of all when none is named.
    Rows ContractQuotes(const std::vector<std::string>& codes);
    void Tick();  // matches, and notices a new day
    std::vector<Change> TakeChanges() { return m_house.book.TakeChanges(); }

    // A line of the control port without its first word; nothing for a command that is not the broker's.
    std::optional<std::string> Obey(const std::string& command);
    std::string HoldPrice(const std::string& command);  // CODE VALUE

private:
    Account& Check(Proof proof, const Row& request, int line);
    Account& Find(const std::string& number);
    Row LoginRow(const Account& account, const Row& request);
    std::string BookText() const;
    void FollowClock();
    void EndDay();
    void BeginAnew();
    void AddPastOrders(int64_t count);

    House m_house;
    Functions m_functions;
    std::map<std::pair<const Account*, std::string>, Rows> m_answersByMark;
    int m_day;
};

}  // namespace peers::broker
