/*
 * Carries bills from an output to their places. The constructor makes the object the output's
 * framework, init() opens the file, and from then on the output calls back: count() for the
 * statistics and post() for the bus. All frames are built in one shared buffer.
 */
#include "commlib/comm/server/application/server_bills.h"

#include "commlib/comm/result_code.h"
#include "commlib/comm/server/settings/server_config.h"
#include "commlib/comm/server/statistics/stat_monitor.h"
#include "commlib/comm/server/transport/bus_pipe.h"

ServerBills::ServerBills(CommBillOutput& output, Network network)
    : output_(output),
      network_(network),
      own_service_(Comm_Svrd_Config::instance().own_service()),
      message_(std::make_unique_for_overwrite<CommStringBuffer>()) {
  // Comes last, when all members that count() and post() use are set.
  output_.set_framework(this);
}

ServerBills::~ServerBills() {
  // The output is closed while this object is still connected and whole, so it can still call
  // back. Only then is the pointer cleared, which would otherwise dangle.
  output_.finalize();
  output_.set_framework(nullptr);
}

int32_t ServerBills::init(const std::string& name, const LogInfo& config,
                          std::chrono::microseconds flush_interval) {
  // With the log base "log/gamesvr", the name "bill" becomes "log/gamesvr_bill".
  const bool is_path = name.find_first_of("/\\") != name.npos;
  return output_.init(
      config.bill_output_,
      {.base_path = is_path ? name : Comm_Svrd_Config::instance().log_base() + "_" + name,
       .division = static_cast<int>(config.bill_div_type_),
       .max_size = config.max_bill_file_size_,
       .keep_count = config.max_bill_file_num_,
       .folder_mode = Comm_Svrd_Config::kLogFolderMode},
      flush_interval);
}

void ServerBills::count(const BillNumbers& numbers) {
  Comm_Stat_Monitor& statistics = Comm_Stat_Monitor::instance();
  statistics.increase_one(comm::kStatBillsWritten, numbers.game_id, numbers.log_type);
  // Game 0 holds the total of all games. A bill without a game is already counted there, and would
  // otherwise count twice.
  if (numbers.game_id != 0) statistics.increase_one(comm::kStatBillsWritten, 0, numbers.log_type);
}

int32_t ServerBills::post(std::string_view line, const BillNumbers& numbers, ServicesId receiver,
                          ServicesId proxy) {
  constexpr uint32_t kBillCommand = 20001;
  // Must be asked before the bus, so that a server that sends nothing doesn't fail for lack of
  // one.
  if (!network_.sends_lines) return 0;
  if (!network_.bus) return comm::kSendPipeFull;

  char(&text)[sizeof(message_->string_buffer_)] = message_->string_buffer_;
  // copy() returns how much it copied, at most the buffer's size less one. A longer line is cut,
  // and the terminator always fits.
  text[line.copy(text, sizeof(text) - 1)] = '\0';
  Comm_App_Frame head;
  head.fill_framehead(sizeof(head), /*option=*/0, kBillCommand, numbers.uin);
  head.set_frame_services(receiver, own_service_, proxy);
  head.process_handler_ = numbers.game_id;  // the bus counts its frames under this number
  return network_.bus->big_frame_mgr().post_msg_to_msgqueue(head, *message_, *network_.bus);
}
