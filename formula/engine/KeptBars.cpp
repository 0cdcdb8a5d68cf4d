/*
 * Puts a store of packed past bars before a provider, so that a new feed need fetch only what is
 * newer. GetBars of the wrapped feed takes the past from Find, fetches from the last kept bar on
 * and joins the two, or fetches everything and hands it to Keep. The feeds share m_pasts under
 * m_lock, which is not held while bars are fetched.
 */
#include "formula/engine/KeptBars.h"

#include <zlib.h>

#include <array>
#include <cstring>

namespace {

using Bars = CKeptBars::Bars;
using Words = std::array<uint64_t, sizeof(common::KlineBar) / sizeof(uint64_t)>;
static_assert(sizeof(Words) == sizeof(common::KlineBar));

// Begin, end and count are not part of the key: one past is kept for a period, security and
// adjustment, and a later one replaces it.
common::KlineSubscribe KeyOf(const common::KlineRequest& request) {
    return {request.period, request.code, nullptr, 0, request.adjust};
}

// Field by field: there the values repeat.
std::string Pack(const Bars& bars) {
    std::vector<uint64_t> columns(bars.size() * Words().size());
    for (size_t i = 0; i < bars.size(); ++i) {
        Words words;
        std::memcpy(words.data(), &bars[i], sizeof words);
        // With 3 bars, field 1 of bar 2 goes to place 1 * 3 + 2 = 5.
        for (size_t field = 0; field < words.size(); ++field)
            columns[field * bars.size() + i] = words[field];
    }
    const uLong size = columns.size() * sizeof(uint64_t);
    uLongf packedSize = compressBound(size);
    std::string packed(packedSize, '\0');
    compress2(reinterpret_cast<Bytef*>(packed.data()), &packedSize, reinterpret_cast<const Bytef*>(columns.data()),
              size, Z_BEST_SPEED);
    packed.resize(packedSize);
    packed.shrink_to_fit();
    return packed;
}

// The packed text does not tell its length, so count must be the number of bars given to Pack.
Bars Unpack(const std::string& packed, size_t count) {
    std::vector<uint64_t> columns(count * Words().size());
    uLongf size = columns.size() * sizeof(uint64_t);
    uncompress(reinterpret_cast<Bytef*>(columns.data()), &size, reinterpret_cast<const Bytef*>(packed.data()),
               packed.size());
    Bars bars(count);
    for (size_t i = 0; i < count; ++i) {
        Words words;
        for (size_t field = 0; field < words.size(); ++field)
            words[field] = columns[field * count + i];
        std::memcpy(static_cast<void*>(&bars[i]), words.data(), sizeof words);
    }
    return bars;
}

// A dividend changes all earlier prices.
bool IsSame(const common::KlineBar& a, const common::KlineBar& b) {
    return a.time == b.time && a.open == b.open && a.close == b.close && a.volume == b.volume;
}

class CKeptBarFeed : public IBarFeed {
public:
    CKeptBarFeed(std::shared_ptr<CKeptBars> kept, std::unique_ptr<IBarFeed> feed)
        : m_kept(std::move(kept)), m_feed(std::move(feed)) {}

    Bars GetBars(const common::KlineRequest& wanted) override {
        common::KlineRequest request = wanted;
        request.isOnce = true;
        request.urgency = common::Urgency::Awaited;  // in long parts: a whole market is many questions
        if (request.begin != 0 || m_isWhole)
            return m_feed->GetBars(request);
        if (Bars past = m_kept->Find(request); !past.empty()) {
            common::KlineRequest rest = request;
            rest.begin = past.back().time;
            rest.count = -1;
            const Bars newer = m_feed->GetBars(rest);
            // Without newer bars the past cannot be checked for a dividend, so nothing is
            // returned.
            if (newer.empty())
                return {};
            // The last kept bar was fetched again for this comparison. If it is the same, the rest
            // is joined without it: 99 kept and 3 newer make 101. Otherwise the kept prices are
            // out of date and everything is fetched below.
            if (IsSame(newer.front(), past.back())) {
                past.insert(past.end(), newer.begin() + 1, newer.end());
                return past;
            }
        }
        Bars bars = m_feed->GetBars(request);
        m_kept->Keep(request, bars);
        m_isWhole = !bars.empty();
        return bars;
    }

private:
    const std::shared_ptr<CKeptBars> m_kept;
    const std::unique_ptr<IBarFeed> m_feed;
    bool m_isWhole = false;  // it follows all that was asked for
};

}  // namespace

std::unique_ptr<IBarFeed> CKeptBars::CreateBarFeed() {
    // shared_from_this needs this object to be owned by a shared_ptr; the feed then keeps it
    // alive.
    return std::make_unique<CKeptBarFeed>(shared_from_this(), m_provider->CreateBarFeed());
}

std::shared_ptr<void> CKeptBars::FollowDynaInfo(const common::CodeID& code) {
    std::shared_ptr<void> followed = m_provider->FollowDynaInfo(code);
    const std::lock_guard lock(m_lock);
    return m_followed[code] = std::move(followed);
}

Bars CKeptBars::Find(const common::KlineRequest& request) const {
    const std::lock_guard lock(m_lock);
    const auto found = m_pasts.find(KeyOf(request));
    // Compares what was asked for, not what came: a young security asked for 1000 bars may have
    // 300, and still answers a request for 500.
    if (found == m_pasts.end() || found->second.asked < request.count)
        return {};
    Bars bars = Unpack(found->second.packed, found->second.count);
    if (static_cast<int64_t>(bars.size()) > request.count)
        bars.erase(bars.begin(), bars.end() - request.count);
    return bars;
}

// All but the newest bar, which still changes.
void CKeptBars::Keep(const common::KlineRequest& request, const Bars& bars) {
    // An empty answer or a single bar leaves no past, and does not replace one kept before.
    if (bars.size() < 2)
        return;
    const Bars past(bars.begin(), bars.end() - 1);
    Past kept{request.count, past.size(), Pack(past)};
    const std::lock_guard lock(m_lock);
    m_pasts[KeyOf(request)] = std::move(kept);
}
