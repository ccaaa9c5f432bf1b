#include "commlib/comm/bill/bill_output.h"

#include <string>

#include "commlib/comm/result_code.h"
#include "commlib/qollib/log.h"
#include "commlib/qollib/os/time/clock.h"

int32_t CommBillOutput::init(uint32_t output_type, const QOL_LIB::LogFileOptions& file) {
  if (file.base_path.empty()) return comm::kNoFileName;
  if (file_.initialize(QOL_LIB::kLogToFile, file) != 0) return -1;
  set_output_type(output_type);
  return 0;
}

void CommBillOutput::output_raw_line(std::string_view line) {
  std::string cut;
  if (line.size() > kLongestLine) {
    cut = line.substr(0, kLongestLine - 1);
    line = cut += '\n';
  }
  const uint32_t output = output_type();
  if (output & kToFile) file_.write_line(QOL_OS::gettimeofday(), line, QOL_LIB::kLogInfo);
  if (!(output & kToLogServer)) return;
  if (const int32_t result = send_to_logsvr(line); result != 0)
    QOL_LOG_LIMITED(QOL_LIB::kLogError, "[TAG:]bill output net fail: send to logsvr fail. ret=%d",
                    result);
}
