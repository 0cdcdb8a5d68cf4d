/*
 * Answers questions for tables of quotes. The fields of a request are read strictly in the order
 * of the wire, and codes that are not found are dropped, so the count in a reply can be lower than
 * the one asked for. Both ranking questions only gather securities, one from a block and one from
 * a list of codes, and meet in SendRanking, which sorts them, cuts out the page and writes it.
 */
#include "peers/quote/QuoteServer.h"
#include "peers/quote/Records.h"

namespace peers {

// The columns that tables are sorted by, in the numbers of the wire; any other sorts by code.
static double ColumnOf(const Quote& quote, int field) {
    // Volumes are turned into doubles so that one type serves every column.
    switch (field) {
        case 0:
            return quote.preClose;
        case 1:
            return quote.limitUp;
        case 2:
            return quote.limitDown;
        case 3:
            return quote.lastVolume;
        case 4:
            return static_cast<double>(quote.outer);
        case 5:
            return static_cast<double>(quote.inner);
        case 6:
            return quote.open;
        case 7:
            return quote.high;
        case 8:
            return quote.low;
        case 9:
            return quote.latest;
        case 10:
            return static_cast<double>(quote.volume);
        case 11:
            return quote.amount;
        case 12:
            return quote.changeRate;
        case 13:
            return quote.change;
        // Of the levels of orders only the first can be sorted by, here and in columns 15, 35 and
        // 36.
        case 14:
            return quote.buyVolume[0];
        case 15:
            return quote.sellVolume[0];
        case 16:
            return quote.orderRatio;
        case 17:
            return quote.orderDiff;
        case 18:
            return quote.volumeRatio;
        case 19:
            return quote.average;
        case 20:
            return quote.turnover;
        case 21:
            return quote.riseSpeed;
        case 22:
            return quote.pe;
        case 23:
            return quote.pb;
        case 24:
            return quote.amplitude;
        case 25:
            return quote.totalValue;
        case 26:
            return quote.floatValue;
        case 27:
            return quote.iopv;
        case 31:
            return quote.up;
        case 32:
            return quote.down;
        case 33:
            return quote.limitUps;
        case 34:
            return quote.limitDowns;
        case 35:
            return quote.buyPrice[0];
        case 36:
            return quote.sellPrice[0];
        // Also reached by 28 to 30, which lie in a gap of the numbers. NAN cannot be mistaken for
        // a real figure, as 0 could.
        default:
            return NAN;
    }
}

void QuoteClient::SendList(const Frame& frame) {
    BytesIn body(frame.body);
    std::vector<int> found;
    // Good() ends the loop when the count promises more entries than the body holds.
    for (unsigned left = body.U16(); left > 0 && body.Good(); --left) {
        // The value is not used, but it must be read to get to the code behind it.
        body.U16();  // the kind, which the code tells as well
        const int security = m_market.securities.Find(body.Text(9));
        if (security >= 0)
            found.push_back(security);
    }
    BytesOut reply;
    // The count stands before the records, so the securities are looked up first and written
    // afterwards.
    reply.U16(found.size());
    for (const int security : found) {
        const Security& one = m_market.securities[security];
        // A list may mix kinds whose records differ in length, so each one is told its kind.
        reply.U16(static_cast<unsigned>(RecordKind(one)));
        WriteSnapshot(reply, one, m_market.quotes.WithSides(security));
    }
    Reply(frame, reply.Take());
}

void QuoteClient::SendBlockRanking(const Frame& frame) {
    BytesIn body(frame.body);
    const int field = body.U16();
    const unsigned direction = body.U32();
    // A block that is not known gives a null pointer, which becomes an empty list below and so a
    // reply without rows.
    const std::vector<int>* members = m_market.securities.List(static_cast<int>(body.U32()));
    // The two are initialised from left to right, so the page is read before the size.
    const size_t page = body.U16(), size = body.U16();
    SendRanking(frame, members ? *members : std::vector<int>(), field, direction, page, size);
}

void QuoteClient::SendStockRanking(const Frame& frame) {
    BytesIn body(frame.body);
    const int field = body.U16();
    const unsigned direction = body.U32();
    std::vector<int> securities;
    for (unsigned left = body.U32(); left > 0 && body.Good(); --left) {
        const int security = m_market.securities.Find(body.Text(9));
        // Other kinds are left out, which keeps the page to one layout of records.
        if (security >= 0 && m_market.securities[security].kind == Kind::Stock)
            securities.push_back(security);
    }
    const size_t page = body.U16(), size = body.U16();
    SendRanking(frame, std::move(securities), field, direction, page, size);
}

void QuoteClient::SendRanking(const Frame& frame, std::vector<int> securities, int field, unsigned direction,
                              size_t page, size_t size) {
    // 0 sorts upwards and 1 downwards; any other number keeps the order in which the securities
    // came.
    const Order order = direction == 0 ? Order::Rising : direction == 1 ? Order::Falling : Order::AsGiven;
    // The outer and inner volumes are sorted by what WithSides gives. The other columns use Of for
    // the whole list, and WithSides is then called for the rows of the page alone.
    const bool bySide = field == 4 || field == 5;
    Rank(m_market.securities, securities, order, [&](int security) {
        return ColumnOf(bySide ? m_market.quotes.WithSides(security) : m_market.quotes.Of(security), field);
    });
    const std::vector<int> rows = PageOf(securities, page, size);
    BytesOut reply;
    // The kind is written once, taken from the first row, so all rows must share one layout. An
    // empty page has no row to ask and says 1.
    reply.U16(rows.empty() ? 1 : static_cast<unsigned>(RecordKind(m_market.securities[rows.front()]))).U16(rows.size());
    for (const int security : rows)
        WriteSnapshot(reply, m_market.securities[security], m_market.quotes.WithSides(security));
    Reply(frame, reply.Take());
}

void QuoteClient::SendAfterHours(const Frame& frame) {
    BytesIn body(frame.body);
    BytesOut records;
    unsigned count = 0;
    for (unsigned left = body.U16(); left > 0 && body.Good(); --left) {
        const int security = m_market.securities.Find(body.Text(9));
        if (security < 0)
            continue;
        WriteAfterHours(records, m_market.securities[security], m_market.quotes.AfterHoursOf(security),
                        m_market.quotes.Now().Stamp());
        ++count;
    }
    // How many codes were found is known only after the loop, so the records are gathered apart
    // and the count is put before them.
    Reply(frame, BytesOut().U16(count).Take() + records.Take());
}

}  // namespace peers
