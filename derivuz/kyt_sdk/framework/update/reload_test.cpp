#include "derivuz/kyt_sdk/framework/update/reload.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "derivuz/kyt_sdk/base/result_code.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/config_loading.h"
#include "derivuz/kyt_sdk/framework/messages/bill_recorder.h"
#include "derivuz/kyt_sdk/framework/update/configuration_thread.h"
#include "derivuz/kyt_sdk/link/pipe/pipes.h"
#include "derivuz/kyt_sdk/link/testing/pipe_frame.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/process/fresh_process.h"

namespace kyt_sdk_impl {
namespace {

void take_settings(const std::string& text) {
  write_files(KytSdkFileUtility::kConfigFolder, {{"kyt_sdk_conf.xml", text}});
  KytSdkCfgTask::instance().set_file_update_flags();
  KytSdkFramework::reload_changed_files();
}

// By default, fewer files of bills are kept than these settings ask for. If the bills kept their
// options from the start, they would delete older files that should stay.
TEST(Reload, OpensTheBillsWithTheNewSettings) {
  in_fresh_process([] {
    const TempRoot root;
    Files bills = {{"kyt_sdk_bill.log", "old\n"}};
    for (int i = 1; i < 30; ++i) bills["kyt_sdk_bill.log." + std::to_string(i)] = "older\n";
    write_files("C:\\TEMP", bills);
    KytSdkFramework::init_conf();
    KytSdkFramework::init_bill();

    take_settings(
        "<Config><log_config_><bill_output_>2</bill_output_>"
        "<max_bill_file_num_>30</max_bill_file_num_></log_config_></Config>");
    KytSdkBillRecorder::instance().output_raw_line("new\n");
    bills["kyt_sdk_bill.log"] += "new\n";
    const Files files = files_in("C:\\TEMP");
    EXPECT_TRUE(std::ranges::includes(files, bills)) << files.size() << " are left";

    take_settings("<Config><log_config_><bill_output_>2</bill_output_><log_path_>" + root.path() +
                  "/logs</log_path_></log_config_></Config>");
    KytSdkBillRecorder::instance().output_raw_line("newer\n");
    EXPECT_EQ(files_in("C:\\logs"), (Files{{"kyt_sdk_bill.log", "newer\n"}}));
  });
}

TEST(Reload, GivesThePipesTheirNewSizeAlsoWhenTheLogRefusesItsSettings) {
  in_fresh_process([] {
    const TempRoot root;
    auto& pipes = KytSdkBusMgr::instance();
    ASSERT_EQ(pipes.init(), 0);
    const std::string frame = pipe_frame(2000, '\0');
    EXPECT_EQ(pipes.push_send_bus(frame.data()), 0);
    take_settings(
        "<Config><base_config_><socket_bus_send_buf_size_>1000</socket_bus_send_buf_size_>"
        "</base_config_><log_config_><log_div_type_>9</log_div_type_></log_config_></Config>");
    EXPECT_EQ(pipes.push_send_bus(frame.data()), kSendPipeFull);
  });
}

}  // namespace
}  // namespace kyt_sdk_impl
