// The framework's configuration files, as they are when nobody has changed them. People need the
// comments in these files to edit them, so the tests look for the comments, too.
#include <gtest/gtest.h>

#include <cstring>
#include <fstream>
#include <iterator>
#include <memory>
#include <string>
#include <vector>

#include "commlib/comm/protocol/brak_config.ksb.h"
#include "commlib/comm/protocol/cfgsdk_config.ksb.h"
#include "commlib/comm/protocol/framework_config.ksb.h"
#include "commlib/comm/protocol/svcid_config.ksb.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"

namespace {

template <class R>
std::string saved(R& record, const std::string& path) {
  EXPECT_EQ(record.save_to_file(path.c_str()), 0);
  return content_of(path);
}

// Returns the file of a record that has all defaults. Loaded and saved again, the file must be the
// same.
template <class R>
std::string default_file() {
  const TempRoot root;
  const std::string path = root.path() + "/settings.xml";
  const auto record = std::make_unique<R>();
  record->construct();
  const std::string file = saved(*record, path);
  memset(static_cast<void*>(record.get()), 0, sizeof(R));
  EXPECT_EQ(record->load_from_file(path.c_str()), 0);
  EXPECT_EQ(saved(*record, path), file);
  return file;
}

TEST(FrameworkConfigFiles, LoadAsTheyWereSavedAndExplainThemselves) {
  const struct {
    std::string file;
    std::vector<const char*> holds;
  } cases[] = {
      {default_file<framework_config>(),
       {"<!-- timer_prec_ms_'s default value: 50 -->",
        "<!-- filter_statics_id_list_ is an array of 200 elements -->",
        "<!-- 'filter_statics_id_cnt_' decides how many elements of 'filter_statics_id_list_' are "
        "used -->",
        "<!-- enqueue_timeout_usec_: push数据到task队列时的超时时间纳秒 -->",
        "<!-- enqueue_timeout_usec_'s default value: 0 -->",
        "<!-- prom_path's default value: /prom/metrics -->"}},
      {default_file<brak_config>(),
       {"<!-- console_port's default value: 8001 -->", "<!-- log_level's default value: debug -->",
        "<!-- slave_svrs is an array of 3 elements -->",
        "<!-- 'slave_svr_count' decides how many elements of 'slave_svrs' are used -->",
        "<!-- use_encrypt's default value: 0 -->", "<!-- item is an array of 100 elements -->",
        "<!-- 'count' decides how many elements of 'item' are used -->",
        "<!-- svr_port's default value: 9000 -->", "<!-- udpsvr_num's default value: 0 -->",
        "<!-- udpsvr_cfg is an array of 10 elements -->",
        "<allow_snd_types> 0 0 0 </allow_snd_types>", "<check_pthread> 0x01 </check_pthread>",
        "<auto_connect_num> 1 </auto_connect_num>"}},
      {default_file<svcid_config>(),
       {"<!-- service_info_ is an array of MAX_SVCID_NUM elements -->",
        "<!-- 'service_num_' decides how many elements of 'service_info_' are used -->",
        "<service_num_> 0 </service_num_>"}},
      {default_file<cfgsdk_config>(),
       {"<!-- slave_cfgsvr_type_: 从cfgsvr type -->",
        "<!-- slave_cfgsvr_type_'s default value: 0 -->",
        "<!-- deploy_info_ is an array of MAX_DEPLOY_INFO_COUNT elements -->",
        "<!-- 'deploy_info_num_' decides how many elements of 'deploy_info_' are used -->",
        "<!-- deploy_info_num_'s default value: 0 -->"}},
  };
  for (const auto& [file, holds] : cases) {
    for (const char* text : holds) {
      EXPECT_NE(file.find(text), file.npos) << text;
    }
  }
}

}  // namespace
