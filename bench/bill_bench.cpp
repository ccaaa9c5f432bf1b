// What a bill costs that the filter drops, beside a bill that is written to its file at once, and
// one that the flush thread writes later.
#include <benchmark/benchmark.h>

#include "commlib/comm/bill/bill_record.h"
#include "testing/files/temp_root.h"

namespace {

constexpr uint32_t kDroppedType = 7, kWrittenType = 1000;

void bill(benchmark::State& state, uint32_t log_type, std::chrono::seconds flush_interval) {
  const TempRoot root;
  CommBillOutput bills;
  bills.init(CommBillOutput::kToFile, {.base_path = "C:\\bill"}, flush_interval);
  // The filter keeps all bills of one player in 100. The player below is another one.
  BillFilter filter{.uin_modulus = 100};
  for (uint32_t type = 0; type < 20; ++type) filter.dropped_types.insert(type);
  bills.set_filter(filter);

  CommBillRecord record(bills);
  const BillAccountInfo account{"o6_bmjrPTlm6_2sgVt7hMZOPfL2M", 6, 1, 20001, 3, 4};
  for (auto _ : state) {
    record.set_bill_id(1).set_log_type(log_type).set_uin(12345).set_account(account);
    record.set_text("bought").add_str("sword").add_int(3).add_int(1500).flush();
  }
}
BENCHMARK_CAPTURE(bill, filtered, kDroppedType, std::chrono::seconds(0));
BENCHMARK_CAPTURE(bill, written, kWrittenType, std::chrono::seconds(0))->Iterations(200000);
BENCHMARK_CAPTURE(bill, buffered, kWrittenType, std::chrono::seconds(1))->Iterations(200000);

}  // namespace
