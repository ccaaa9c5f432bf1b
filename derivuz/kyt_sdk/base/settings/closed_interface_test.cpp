/*
 * Puts small configurations in force and checks the answers of the three functions. Each test
 * edits next_ first and then hands it to set_config().
 */
#include "derivuz/kyt_sdk/base/settings/closed_interface.h"

#include <gtest/gtest.h>

#include "derivuz/kyt_sdk/base/sdk_state.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"

namespace kyt_sdk_impl {
namespace {

using namespace KytSdkFramework;

class ClosedInterface : public testing::Test {
 protected:
  // The configuration is shared by the whole process, so the defaults must return before the next
  // test.
  ~ClosedInterface() override { set_config(default_config()); }

  std::shared_ptr<Config> next_ = default_config();
};

TEST_F(ClosedInterface, IsNamedByItsBit) {
  // This is 0x1 for adding users plus 0x1000 for anti data. The bit 0x4 is not in it.
  next_->base_config_.close_interf_value_ = 0x1001;
  set_config(next_);
  EXPECT_TRUE(if_the_interface_closed(kInterfaceAddUser));
  EXPECT_TRUE(if_the_interface_closed(kInterfaceAntiData));
  EXPECT_FALSE(if_the_interface_closed(kInterfaceTickUser));
}

TEST_F(ClosedInterface, LetsSpecialCommandsThrough) {
  SpecialOpenDownCmdInfo& open = next_->base_config_.special_open_down_cmd_info_;
  open.cmd_cnt_ = 1;
  open.cmd_list_[0] = 300004;
  // The count is 1, so this second entry must be ignored.
  open.cmd_list_[1] = 300005;
  set_config(next_);
  EXPECT_TRUE(is_special_open_down_cmd(300004));
  EXPECT_FALSE(is_special_open_down_cmd(300005));
}

TEST_F(ClosedInterface, DropsPcClientsBehindHopvexWhereConfigured) {
  next_->base_config_.is_hopvex_drop_mmog_data_ = 1;
  set_config(next_);
  EXPECT_FALSE(is_drop_mmog_data_from_hopvex(2));
  set_init_by_hopvex(true);
  EXPECT_TRUE(is_drop_mmog_data_from_hopvex(2));
  EXPECT_FALSE(is_drop_mmog_data_from_hopvex(1));
  set_config(default_config());
  EXPECT_FALSE(is_drop_mmog_data_from_hopvex(2));
  // This flag is not part of the configuration, so the fixture's destructor would leave it set.
  set_init_by_hopvex(false);
}

}  // namespace
}  // namespace kyt_sdk_impl
