/*
 * Checks which vocabulary file is chosen, by the files in the folder and by what the backend
 * offers. The choice is state of the whole process, so it passes from one test to the next, and
 * from one case to the next where a test doesn't choose anew. Most tests make a temporary folder,
 * write vocabulary files, record their ids in a KnownFiles, and then call the choosing functions
 * in the order that matters. A replacement for access() lets the last test act in the middle of a
 * look into the folder.
 */
#include "derivuz/kyt_sdk/framework/update/vocabulary_choice.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <string.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <future>
#include <memory>
#include <vector>

#include "commlib/qollib/os/file/file.h"
#include "derivuz/kyt_sdk/base/settings/config_folder.h"
#include "derivuz/kyt_sdk/base/settings/configuration.h"
#include "testing/files/folder_files.h"
#include "testing/files/temp_root.h"
#include "testing/files/vocabulary_writer.h"

// access() calls this function once, as if another thread did something at that moment.
static std::atomic<const std::function<void()>*> during_next_look{nullptr};

// Takes the place of the C library's function in this program. The exchange clears the hook before
// it runs, so calls to access() made by the hook, or by a thread it starts, don't run it again.
// faccessat() with these arguments does the same as access().
extern "C" int access(const char* path, int mode) noexcept {
  if (const auto* happen = during_next_look.exchange(nullptr)) (*happen)();
  return faccessat(AT_FDCWD, path, mode, 0);
}

namespace kyt_sdk_impl::KytSdkVocabularyChoice {
namespace {

// A reply in which the backend offers one file, which is empty.
std::unique_ptr<ConfigQueryRsp> offer_of(const char* name) {
  auto response = std::make_unique<ConfigQueryRsp>();
  response->construct();
  response->cfg_file_cnt_ = 1;
  strcpy(response->cfg_file_info_[0].file_name_, name);
  // The same id that the tests give to adopt() for a file they write with empty content. The offer
  // therefore counts as already downloaded wherever a test has adopted that name.
  strcpy(response->cfg_file_info_[0].file_id_, id_of("").c_str());
  return response;
}

// Only the names matter here, so the files are created empty. With neither file there, the
// encrypted one is chosen.
TEST(VocabularyChoice, FollowsTheFilesThatAreThere) {
  struct Case {
    std::vector<const char*> files;
    bool encrypted;
  };
  const Case kCases[] = {{{}, true},
                         {{"vocabulary.txt"}, false},
                         {{"vocabulary.enc.txt"}, true},
                         {{"vocabulary.txt", "vocabulary.enc.txt"}, true}};
  for (const Case& c : kCases) {
    // A new folder for each case, so that the files of the case before are gone.
    const TempRoot root;
    for (const char* file : c.files)
      QOL_OS::close(QOL_OS::open(KytSdkFileUtility::get_file_full_name(file), O_CREAT | O_WRONLY));
    set_is_use_enc_by_local_file();
    EXPECT_EQ(is_use_enc_vocabulary(), c.encrypted) << c.files.size();
  }
}

// The cases build on each other and must keep their order. The first one switches to the plain
// file, so the next three can show that the choice stays false. The capital letters switch it back
// to true, and the last three must leave it there.
TEST(VocabularyChoice, FollowsWhatTheBackendOffers) {
  struct Offer {
    const char* name;
    const char* content;
  };
  struct Case {
    const char* behaviour;
    std::vector<Offer> offers;
    bool encrypted;
  };
  // In the case "both", the plain file is listed first but must not win: the encrypted one is
  // looked for first, whatever the order of the offers.
  const Case kCases[] = {
      {"the plain one", {{"vocabulary.txt", "here"}}, false},
      {"without an offer, the choice stays", {}, false},
      {"a file that is withdrawn doesn't count", {{"vocabulary.enc.txt", ""}}, false},
      {"a file that is still on its way doesn't count", {{"vocabulary.enc.txt", "new"}}, false},
      {"capital letters", {{"VOCABULARY.ENC.TXT", "here"}}, true},
      {"the plain file is still on its way", {{"vocabulary.txt", "new"}}, true},
      {"both", {{"vocabulary.txt", "here"}, {"vocabulary.enc.txt", "here"}}, true},
      {"another file", {{"special_words.txt", "here"}}, true},
  };
  const TempRoot root;
  KnownFiles known;
  // The name in capitals is needed too, because KnownFiles is asked with the name as the backend
  // spells it, while the look into the folder uses the name from the settings.
  for (const char* name : {"vocabulary.txt", "vocabulary.enc.txt", "VOCABULARY.ENC.TXT"}) {
    write_vocabulary(name, "here");
    known.adopt(name, id_of("here"));
  }
  for (const Case& c : kCases) {
    const auto response = std::make_unique<ConfigQueryRsp>();
    response->construct();
    for (const Offer& offer : c.offers) {
      CfgFileInfo& file = response->cfg_file_info_[response->cfg_file_cnt_++];
      strcpy(file.file_name_, offer.name);
      // An offer with empty content gets no id, which marks the file as withdrawn.
      if (*offer.content) strcpy(file.file_id_, id_of(offer.content).c_str());
    }
    set_is_use_enc_by_cfg_rsp(*response, known);
    EXPECT_EQ(is_use_enc_vocabulary(), c.encrypted) << c.behaviour;
  }
}

// Without words, the text check would take every text for dirty.
TEST(VocabularyChoice, DoesNotFollowAnOfferWhenTheSettingsNameAFileThatIsMissing) {
  const TempRoot root;
  const auto settings = default_config();
  strcpy(settings->uic_config_.vocabulary_path_, "our_words.txt");
  // The offered file lies in the folder and its id is known, so this missing name is the one thing
  // that keeps the offer from being followed.
  strcpy(settings->uic_config_.vocabulary_enc_path_, "missing.txt");
  set_config(settings);
  KnownFiles known;
  write_vocabulary("our_words.txt", "");
  write_vocabulary("vocabulary.enc.txt", "");
  known.adopt("vocabulary.enc.txt", id_of(""));
  set_is_use_enc_by_local_file();
  EXPECT_FALSE(set_is_use_enc_by_cfg_rsp(*offer_of("vocabulary.enc.txt"), known));
  EXPECT_FALSE(is_use_enc_vocabulary());
  // The settings belong to the process. Later tests would otherwise look for these two names.
  set_config(default_config());
}

TEST(VocabularyChoice, FollowsFilesThatComeLaterUnlessTheBackendHasChosen) {
  for (const bool backend_chooses : {false, true}) {
    const TempRoot root;
    KnownFiles known;
    write_vocabulary("vocabulary.txt", "");
    known.adopt("vocabulary.txt", id_of(""));
    // Also forgets that the backend has chosen, so each round starts afresh, with the plain file
    // chosen.
    set_is_use_enc_by_local_file();
    // This offer doesn't change the choice, which is plain already, but it marks the choice as the
    // backend's. That mark alone must stop choose_again_by_local_file() from turning to the
    // encrypted file below.
    if (backend_chooses) set_is_use_enc_by_cfg_rsp(*offer_of("vocabulary.txt"), known);

    write_vocabulary("vocabulary.enc.txt", "");
    choose_again_by_local_file();
    EXPECT_EQ(is_use_enc_vocabulary(), !backend_chooses);
  }
}

TEST(VocabularyChoice, StaysWithTheBackendThatChoosesWhileAnotherThreadLooksIntoTheFolder) {
  const TempRoot root;
  KnownFiles known;
  for (const char* name : {"vocabulary.txt", "vocabulary.enc.txt"}) write_vocabulary(name, "");
  known.adopt("vocabulary.txt", id_of(""));
  set_is_use_enc_by_local_file();

  std::future<bool> choice;
  // Runs inside choose_again_by_local_file(), which holds the mutex. The backend's choice must run
  // on another thread and may be waited for only for a limited time: waiting for its end here
  // would be a deadlock, since it needs the same mutex.
  const std::function<void()> backend_chooses = [&] {
    choice = std::async(std::launch::async, [&] {
      return set_is_use_enc_by_cfg_rsp(*offer_of("vocabulary.txt"), known);
    });
    choice.wait_for(std::chrono::milliseconds(50));  // time enough to choose too early
  };
  // Set after the first choice above, whose own look into the folder would otherwise use up the
  // hook.
  during_next_look = &backend_chooses;
  choose_again_by_local_file();
  // The folder has both files, so the look ends with the encrypted one. Then the mutex is free,
  // the backend's thread changes the choice to plain and returns true. Without the mutex, the
  // backend would choose first and the look would overwrite it.
  EXPECT_TRUE(choice.get());
  EXPECT_FALSE(is_use_enc_vocabulary());
}

}  // namespace
}  // namespace kyt_sdk_impl::KytSdkVocabularyChoice
