/*
 * Keeps each account's models, which are named lists of securities with amounts, and the batches
 * of orders it sends together. One desk serves all accounts and tells them apart by the account's
 * address. Send opens or extends a batch, raises the targets and places the legs. How far a batch
 * has come is not stored but counted from today's orders in the book at each question. Batches
 * last until the end of the day, models until they are deleted.
 */
#include <algorithm>

#include "peers/broker/OrderRows.h"
#include "peers/market/Calendar.h"

namespace peers::broker {
namespace {

constexpr char c_combination[] = "1";  // every account has this one to send its batches under

// What a batch wants of one security on one side.
struct Target {
    std::string exchange, code;
    int side = 0;
    // The total wanted over all sends of the batch, not the amount of the last one; RaiseTarget
    // can raise it but not lower it.
    int64_t amount = 0;
};

// The account is the owner, and requests from others are refused or see nothing of the batch.
struct Batch {
    const Account* account = nullptr;
    std::string combination;
    uint64_t time = 0;  // seconds since 1970
    std::vector<Target> targets;
};

struct Model {
    Row head;
    Rows constituents;
};

// Sums over a batch's orders, or over those for one target. "dealt" and "open" count shares,
// "orders" and "finished" count orders.
struct Progress {
    int64_t dealt = 0, open = 0, orders = 0, finished = 0;
    double value = 0;
};

class CombinationDesk {
public:
    explicit CombinationDesk(House& house) : m_house(house) {}
    // Must go together with the restart of the batch numbers in Broker::EndDay.
    void EndDay() { m_batches.clear(); }

    Rows Models(Account& account, const Row& request) {
        Rows rows;
        // The map is sorted by code, so pages follow one another in a steady order. The code is
        // added to a copy as the position and does not enter the stored head.
        for (const auto& [code, model] : m_models[&account])
            rows.push_back(Row(model.head).Set({"position_str", code}));
        return Page(std::move(rows), request);
    }

    // One function for a new model and for many constituents at once.
    Rows Add(Account& account, const Row& request) {
        if (!request["combitemplatestock_clob"].empty())
            return PutConstituents(account, request);
        // Codes start at 1, so 0 exempts no model from the comparison of names.
        CheckName(account, request, 0);
        // One counter for all accounts, which is not turned back on a delete, so a code is not
        // given out twice.
        const int code = ++m_lastModel;
        m_models[&account][code].head = {{"model_code", code},
                                         {"model_name", request["model_name"]},
                                         {"power_type", request.Whole("power_type")},
                                         {"remark", request["remark"]},
                                         {"en_operator_no", request["en_operator_no"]}};
        return {Receipt(m_house, request, 0).Set({"model_code", code})};
    }

    Rows Update(Account& account, const Row& request) {
        // A reference into the stored model, so each Set changes it directly. Both checks come
        // before the first Set, and a refused update leaves the model as it was.
        Row& head = ModelOf(account, request).head;
        CheckName(account, request, request.Whole("model_code"));
        // These are overwritten even by an empty text, so leaving out the remark clears it. The
        // power type keeps its value when none is sent.
        for (const char* name : {"model_name", "remark", "en_operator_no"})
            head.Set({name, request[name]});
        if (!request["power_type"].empty())
            head.Set({"power_type", request["power_type"]});
        return {Receipt(m_house, request, 0)};
    }

    Rows Delete(Account& account, const Row& request) {
        // erase returns how many it removed, so 0 means an unknown code. The constituents go with
        // their model, while batches hold no link to it and stay.
        Require(m_models[&account].erase(request.Whole("model_code")), 401, "组合不存在");
        return {Receipt(m_house, request, 0)};
    }

    Rows Constituents(Account& account, const Row& request) {
        const Model& model = ModelOf(account, request);
        // A copy, so the power type is added to the reply and not to the stored rows.
        Rows rows = model.constituents;
        for (Row& row : rows)
            row.Set({"power_type", model.head["power_type"]});
        return Page(std::move(rows), request);
    }

    Rows AddConstituent(Account& account, const Row& request) {
        Rows& rows = ModelOf(account, request).constituents;
        // When the request names no exchange, the same code at any exchange counts as already
        // there.
        Require(FindConstituent(rows, request) == rows.end(), 404, "成份股已存在");
        rows.push_back(Constituent(request));
        return {Receipt(m_house, request, 0)};
    }

    // Replaces the whole row. The right side of the assignment runs first, so an unknown security
    // is refused before a missing constituent is.
    Rows UpdateConstituent(Account& account, const Row& request) {
        *KnownConstituent(ModelOf(account, request).constituents, request) = Constituent(request);
        return {Receipt(m_house, request, 0)};
    }

    Rows DeleteConstituent(Account& account, const Row& request) {
        Rows& rows = ModelOf(account, request).constituents;
        rows.erase(KnownConstituent(rows, request));
        return {Receipt(m_house, request, 0)};
    }

    // The single combination is made up on the spot for each account and is not stored anywhere.
    Rows Combinations(Account& account, const Row& request) {
        return Page({{{"prod_account", account.number},
                      {"combi_no", c_combination},
                      {"combi_name", "默认组合"},
                      {"establish_date", c_firstDay},
                      {"remark", ""}}},
                    request, {"prod_account"});
    }

    // A refused leg tells so in "resp_error_no"; it still counts for the target, and so is short.
    Rows Send(Account& account, const Row& request) {
        Require(request["ptcombentrust_futu_clob"].empty(), 406, "组合委托不支持期货");
        Rows legs =
            ListedRows(request["ptcombentrust_secu_clob"],
                       {"branch_no", "trade_unit", "exchange_type", "stock_code", "entrust_bs", "entrust_amount",
                        "entrust_price", "entrust_type", "pt_entrust_prop", "cashgroup_prop", "reference"});
        // A batch number above 0 adds to that batch, which must be the account's own; otherwise a
        // new one is opened. It exists before the first leg is placed, even if every leg is then
        // refused.
        const int number = request.Whole("batch_no") > 0 ? KnownBatch(account, request) : NewBatch(account, request);
        Rows answer;
        for (Row& leg : legs) {
            // Must come before the order is placed. For a first leg of 500 the target becomes 0 +
            // 0 + 500; placed first, its 500 would also count as open and make the target 1000.
            RaiseTarget(number, leg);
            // The answer grows by one row per leg, so its size is the leg's index and gives each
            // leg a mark of its own.
            leg.Set({"order_mark", MarkOf(request, answer.size())});
            // A refusal comes back in the outcome and is not thrown, so the legs after it are
            // still placed.
            const Outcome outcome = PlaceRow(m_house, account, leg, number);
            answer.push_back(Receipt(m_house, leg, outcome.number)
                                 .Set(Row{{"batch_no", number},
                                          {"stock_code", leg["stock_code"]},
                                          {"resp_error_no", outcome.refusal.number},
                                          {"error_info", outcome.refusal.text}}));
        }
        return answer;
    }

    Rows Withdraw(Account& account, const Row& request) {
        for (const Order* order : OrdersOf(KnownBatch(account, request))) {
            // Orders that can no longer be cancelled are passed over, so they do not hold up the
            // rest of the batch.
            if (order->IsCancellable())
                m_house.book.AskCancel(account, order->number);
        }
        return {Receipt(m_house, request, 0)};
    }

    Rows Batches(Account& account, const Row& request) {
        Rows rows;
        for (const auto& [number, batch] : m_batches) {
            if (!IsAskedFor(number, account, request))
                continue;
            const Progress progress = ProgressOf(number);
            // The two counts are numbers of orders, not of shares: with three orders, one of them
            // still open, sum_count is 3 and business_count is 2.
            rows.push_back({{"batch_no", number},
                            {"position_str", number},
                            {"combi_no", batch.combination},
                            {"trade_unit", account.number},
                            {"sum_count", progress.orders},
                            {"business_count", progress.finished},
                            {"business_balance", Money(progress.value)},
                            {"entrust_time", static_cast<int64_t>(batch.time)}});
        }
        return Page(std::move(rows), request);
    }

    Rows Targets(Account& account, const Row& request) {
        Rows rows;
        for (const auto& [number, batch] : m_batches) {
            if (!IsAskedFor(number, account, request))
                continue;
            for (const Target& target : batch.targets)
                rows.push_back(TargetRow(number, target));
        }
        return Page(std::move(rows), WithoutUnit(account, request));
    }

    Rows Orders(Account& account, const Row& request) {
        Rows rows;
        // The batch must be named here; without a known number the request is refused, whereas
        // Batches then lists them all.
        for (const Order* order : OrdersOf(KnownBatch(account, request)))
            rows.push_back(OrderRow(*order));
        return Page(std::move(rows), request);
    }

private:
    Model& ModelOf(const Account& account, const Row& request) {
        // The account's own map is made if it has none yet, but a model is not: an unknown code is
        // refused. Searching by account keeps one from reaching another's models.
        const auto found = m_models[&account].find(request.Whole("model_code"));
        Require(found != m_models[&account].end(), 401, "组合不存在");
        return found->second;
    }

    // Names must differ within one account. ownCode lets a model keep its own name: model 2 may be
    // saved again under its name, but not under that of model 1.
    void CheckName(const Account& account, const Row& request, int64_t ownCode) {
        Require(!request["model_name"].empty(), 402, "组合名称不能为空");
        for (const auto& [code, model] : m_models[&account])
            Require(code == ownCode || model.head["model_name"] != request["model_name"], 403, "组合名称已存在");
    }

    // Builds the row to be stored. Exchange, code and name come from the instrument that was
    // found, not from the request, and an amount of 0 is allowed.
    Row Constituent(const Row& fields) {
        const Instrument* security = m_house.instruments.FindSecurity(fields["stock_code"], fields["exchange_type"]);
        Require(security, 201, "证券代码不存在");
        Require(fields.Whole("amount") >= 0, 207, "委托数量超出范围");
        return {{"model_code", fields["model_code"]},
                {"exchange_type", security->exchange},
                {"stock_code", security->code},
                {"stock_name", security->name},
                {"amount", fields.Whole("amount")}};
    }

    // Compares the exchange only when the fields name one; otherwise the first row with the code
    // is taken.
    static Rows::iterator FindConstituent(Rows& rows, const Row& fields) {
        return std::ranges::find_if(rows, [&](const Row& row) {
            return row["stock_code"] == fields["stock_code"] &&
                   (fields["exchange_type"].empty() || row["exchange_type"] == fields["exchange_type"]);
        });
    }

    static Rows::iterator KnownConstituent(Rows& rows, const Row& fields) {
        const auto found = FindConstituent(rows, fields);
        Require(found != rows.end(), 405, "成份股不存在");
        return found;
    }

    // All or none.
    Rows PutConstituents(const Account& account, const Row& request) {
        Rows listed =
            ListedRows(request["combitemplatestock_clob"], {"model_code", "exchange_type", "stock_code", "amount"});
        // The first pass checks each row and puts it in its stored form. A refusal here leaves
        // before any model has been touched.
        for (Row& row : listed) {
            // Called for its check alone, that the model exists.
            ModelOf(account, row);
            row = Constituent(row);
        }
        // The second pass stores. Rows may belong to different models, so the model is looked up
        // for each. A security listed twice keeps its last row: 100 and then 200 leaves 200.
        for (const Row& row : listed) {
            Rows& rows = ModelOf(account, row).constituents;
            const auto found = FindConstituent(rows, row);
            (found == rows.end() ? rows.emplace_back() : *found) = row;
        }
        return {Receipt(m_house, request, 0)};
    }

    int NewBatch(const Account& account, const Row& request) {
        const int number = m_house.NextBatch();
        // Shifts the time by the days that the book has been moved ahead: 2 days add 172800
        // seconds.
        const uint64_t ahead = static_cast<uint64_t>(m_house.book.daysAhead) * 24 * 3600;
        // The targets start empty and are filled as the legs are sent.
        m_batches[number] = {&account, request["combi_no"], m_house.market.clock.UnixMilliseconds() / 1000 + ahead};
        return number;
    }

    int KnownBatch(const Account& account, const Row& request) const {
        const auto found = m_batches.find(static_cast<int>(request.Whole("batch_no")));
        // Another account's batch is refused in the same words as one that does not exist.
        Require(found != m_batches.end() && found->second.account == &account, 407, "委托批次不存在");
        return found->first;
    }

    bool IsAskedFor(int number, const Account& account, const Row& request) const {
        const Batch& batch = m_batches.at(number);
        // A batch number of 0 or less and an empty combination do not narrow the search; what is
        // given must match.
        return batch.account == &account && (request.Whole("batch_no") <= 0 || request.Whole("batch_no") == number) &&
               (request["combi_no"].empty() || request["combi_no"] == batch.combination);
    }

    // Sending what was short again leaves the target as it is.
    void RaiseTarget(int number, const Row& leg) {
        std::vector<Target>& targets = m_batches[number].targets;
        const Target wanted{leg["exchange_type"], leg["stock_code"], static_cast<int>(leg.Whole("entrust_bs"))};
        const auto found = std::ranges::find_if(targets, [&](const Target& one) {
            return one.exchange == wanted.exchange && one.code == wanted.code && one.side == wanted.side;
        });
        // A new target starts with an amount of 0, so the max below simply takes over the first
        // amount sent.
        Target& target = found == targets.end() ? targets.emplace_back(wanted) : *found;
        const Progress progress = ProgressOf(number, &target);
        // A negative amount counts as 0, and the upper bound keeps the sum below from overflowing.
        const int64_t added = std::clamp<int64_t>(leg.Whole("entrust_amount"), 0, INT32_MAX);
        // Say the target is 1000, with 600 dealt and a leg of 400 refused. Sending 400 again gives
        // 600 + 0 + 400 = 1000, so nothing changes; sending 700 gives 1300 and raises it.
        target.amount = std::max(target.amount, progress.dealt + progress.open + added);
    }

    // The pointers lead into the book's own orders, so use them at once and do not keep them
    // across requests.
    std::vector<const Order*> OrdersOf(int batch) const {
        std::vector<const Order*> orders;
        for (const Order& order : m_house.book.TodaysOrders()) {
            if (order.batch == batch)
                orders.push_back(&order);
        }
        return orders;
    }

    Progress ProgressOf(int batch, const Target* target = nullptr) const {
        // Orders hold an instrument and not a code, so the target is looked up first and the
        // pointers are compared.
        const Instrument* security =
            target ? m_house.instruments.FindSecurity(target->code, target->exchange) : nullptr;
        Progress progress;
        for (const Order* order : OrdersOf(batch)) {
            if (target && (order->instrument != security || order->side != target->side))
                continue;
            progress.dealt += order->dealt;
            progress.open += order->Rest();
            progress.value += order->value;
            // Adds 1 for an order that is no longer open, however much of it was dealt.
            progress.finished += !order->IsOpen();
            ++progress.orders;
        }
        return progress;
    }

    // With a target of 1000, 600 dealt and 100 open, entrust_amount is 700 and short_amount is
    // 300. A refused leg is in neither dealt nor open, and so shows up as short.
    Row TargetRow(int number, const Target& target) const {
        const Progress progress = ProgressOf(number, &target);
        return {{"batch_no", number},
                {"combi_no", m_batches.at(number).combination},
                {"trade_unit", m_batches.at(number).account->number},
                {"exchange_type", target.exchange},
                {"stock_code_reset", target.code},
                {"entrust_bs", target.side},
                {"target_amount", target.amount},
                {"entrust_amount", progress.dealt + progress.open},
                {"short_amount", target.amount - progress.dealt - progress.open},
                {"business_amount", progress.dealt},
                {"business_balance", Money(progress.value)}};
    }

    House& m_house;
    // Keyed by the account's address, so accounts must stay in place for as long as the desk
    // lives.
    std::map<const Account*, std::map<int64_t, Model>> m_models;
    std::map<int, Batch> m_batches;
    int m_lastModel = 0;
};

}  // namespace

void AddCombinationDesk(Functions& functions, House& house) {
    // Shared by the handlers and the hook below, so the desk lives as long as any of them does.
    const auto desk = std::make_shared<CombinationDesk>(house);
    // Broker::EndDay runs this after it has set the batch counter back.
    house.endDays.push_back([desk] { desk->EndDay(); });
    functions[28158] = Served(desk, &CombinationDesk::Send, true);
    functions[28159] = Served(desk, &CombinationDesk::Withdraw, true);
    functions[28160] = Served(desk, &CombinationDesk::Models);
    functions[28161] = Served(desk, &CombinationDesk::Add);
    functions[28162] = Served(desk, &CombinationDesk::Delete);
    functions[28163] = Served(desk, &CombinationDesk::Update);
    functions[28164] = Served(desk, &CombinationDesk::Constituents);
    functions[28165] = Served(desk, &CombinationDesk::AddConstituent);
    functions[28166] = Served(desk, &CombinationDesk::DeleteConstituent);
    functions[28167] = Served(desk, &CombinationDesk::UpdateConstituent);
    functions[28168] = Served(desk, &CombinationDesk::Combinations);
    functions[28169] = Served(desk, &CombinationDesk::Batches);
    functions[28170] = Served(desk, &CombinationDesk::Targets);
    functions[28171] = Served(desk, &CombinationDesk::Orders);
}

}  // namespace peers::broker
