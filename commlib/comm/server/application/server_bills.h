// ServerBills gives an output of bills what a server has: a file in log/, the statistics, and the
// bus, on which its lines travel as command 20001. For the thread that sends on the bus.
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
    bool is_used;            // else nothing is sent, and that is no failure
    Brak_MMAP_BusPipe* bus;  // without one, sending gives kSendPipeFull
  };

  // The output must outlive the object, and wants no bills afterwards.
  ServerBills(CommBillOutput& output, Network network);
  ~ServerBills() override;

  // The file is log/APPLICATION_name, unless the name is a path. The result of the output's init().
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
