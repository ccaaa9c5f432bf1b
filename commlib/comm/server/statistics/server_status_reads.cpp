// The functions of QOL_Server_Status that read a file, in its writer or in another process.
//
// The threads of the writer read under its lock. Another process can't take that lock, and reads
// while the writer counts. Each number lies in one aligned word, so the reader sees the old number
// or the new one. Items change their places only when the counters begin anew, every five minutes,
// and when a filter removes items. A process that reads at that moment may miss an item, or see it
// twice.
#include <algorithm>
#include <cinttypes>
#include <cstdio>
#include <ostream>

#include "commlib/comm/server/statistics/server_status.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/text/bounded_copy.h"
#include "commlib/qollib/thread/locks/lock_guard.h"

using QOL_LIB::kLogInfo;

uint64_t QOL_Server_Status::get_counter(uint32_t id, uint32_t app, uint32_t classify) const {
  const QOL_Lock_Guard guard(lock());
  if (!file_) return 0;
  const QOL_STATUS_ITEM_ID key{id, app, classify};
  if (refusal() == 0) {
    const auto found = stat_index_.find(key);
    return found == stat_index_.end() ? 0 : (*file_->live.items)[found->second].counter_;
  }
  // Another process can't keep an index, as the writer moves the items.
  const auto live = file_->live.items->elements();
  const auto found = std::ranges::find(live, key, &QOL_STATUS_ITEM::item_id_);
  return found == live.end() ? 0 : found->counter_;
}

uint64_t QOL_Server_Status::counter_count() const {
  const QOL_Lock_Guard guard(lock());
  return file_ ? file_->live.items->size() : 0;
}

QOL_STATUS_HEAD QOL_Server_Status::get_status_head() const {
  const QOL_Lock_Guard guard(lock());
  return file_ ? file_->head() : QOL_STATUS_HEAD{};
}

int QOL_Server_Status::copy_counters_out(std::vector<QOL_STATUS_ITEM_INFO>* rows,
                                         bool from_snapshot) const {
  const QOL_Lock_Guard guard(lock());
  rows->clear();
  for (const QOL_STATUS_ITEM& item : items(from_snapshot)) {
    const StatTable& table = from_snapshot ? file_->snapshot : file_->live;
    const size_t i = rows->size();
    QOL_STATUS_ITEM_INFO& row = rows->emplace_back();
    row.status_item_ = item;
    if (table.classify) QOL_LIB::bounded_strcpy(row.classify_desc_, (*table.classify)[i].text_);
    if (table.metric) QOL_LIB::bounded_strcpy(row.metric_desc_, (*table.metric)[i].text_);
  }
  return 0;
}

// Returns a copy, so that no thread that counts has to wait while a text is written.
std::vector<QOL_STATUS_ITEM> QOL_Server_Status::items(bool from_snapshot) const {
  const QOL_Lock_Guard guard(lock());
  if (!file_) return {};
  const auto chosen = (from_snapshot ? file_->snapshot : file_->live).items->elements();
  return {chosen.begin(), chosen.end()};
}

int QOL_Server_Status::dump_status_to_log(int level, bool from_snapshot) const {
  const auto all = items(from_snapshot);
  QOL_LOG(kLogInfo, "[TAG:]Statistics Number: %zu", all.size());
  QOL_LOG(kLogInfo, "[TAG:]index.<statics id,classify id> name%28s:number", "");
  for (size_t i = 0; const auto& [key, type, value] : all) {
    QOL_LOG(level, "%5zu.<%10u, %10u, %10u> %32s : %" PRIu64, i, key.statics_id_, key.app_id_,
            key.classify_id_, "", value);
    ++i;
  }
  return 0;
}

int QOL_Server_Status::dump_status_to_string(std::ostream& out, bool from_snapshot) const {
  const auto all = items(from_snapshot);
  out << "Statistics Number:" << std::to_string(all.size()) << '\n';
  for (size_t i = 0; const auto& [key, type, value] : all) {
    char line[192];
    snprintf(line, sizeof(line),
             "%6zu.statics id<%10u>game app id<%10u>classify id<%10u>%64s:%" PRIu64 "\n", i++,
             key.statics_id_, key.app_id_, key.classify_id_, "", value);
    out << line;
  }
  out.flush();
  return 0;
}

int QOL_Server_Status::dump_status_for_prom(std::ostream& counters, std::ostream& gauges) const {
  const auto all = items(/*from_snapshot=*/false);
  QOL_LOG(kLogInfo, "[TAG:][%s] status_stat_sandy_ use node: %zu",
          "QOL_Server_Status::dump_status_for_prom", all.size());
  counters << "# TYPE  counter_g3\n";
  gauges << "# TYPE  gauge_g3\n";
  for (const auto& [key, type, value] : all) {
    char line[128];
    snprintf(line, sizeof(line), "light_%u{game_id=\"%u\",classify_id=\"%u\"} %" PRIu64 "\n",
             key.statics_id_, key.app_id_, key.classify_id_, value);
    if (type == QOL_STATUS_ITEM::kCounter) counters << line;
    if (type == QOL_STATUS_ITEM::kGauge) gauges << line;
  }
  return 0;
}
