// ServerBills connects an output of bills with its server: the lines go into a file in log/ and
// over the bus, as frames with command 20001, and the statistics count them. Only the thread that
// uses the bus may write such bills.
#pragma once

#include <chrono>
#include <memory>
#include <string>

#include "commlib/comm/bill/bill_output.h"
#include "commlib/comm/protocol/framework_log.ksb.h"
#include "commlib/comm/protocol/log.ksb.h"

class Brak_MMAP_BusPipe;

class ServerBills final : private BillFramework, public QOL_NON_Copyable {
 public:
  struct Network {
    bool sends_lines;        // if false, nothing is sent, and that is no failure
    Brak_MMAP_BusPipe* bus;  // if null, sending fails with kSendPipeFull
  };

  // The output must live longer than this object. While the object is destroyed, no other thread
  // may write bills to the output. From then on, the output ignores them.
  ServerBills(CommBillOutput& output, Network network);
  ~ServerBills() override;

  // Opens the file, which is log/APPLICATION_name unless the name is a path. Returns the result of
  // CommBillOutput::init().
  int32_t init(const std::string& name, const LogInfo& config,
               std::chrono::microseconds flush_interval = {});

 private:
  void count(const BillNumbers& numbers) override;
  int32_t post(std::string_view line, const BillNumbers& numbers, ServicesId receiver,
               ServicesId proxy) override;

  CommBillOutput& output_;
  const Network network_;
  const ServicesId own_service_;
  const std::unique_ptr<CommStringBuffer> message_;
};
