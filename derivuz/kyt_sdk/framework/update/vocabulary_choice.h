// Which of its two vocabulary files the text check loads: the encrypted one, unless only the plain
// one lies in the folder, or the backend offers only the plain one.
#pragma once

#include "derivuz/kyt_sdk/framework/update/known_files.h"
#include "derivuz/kyt_sdk/protocol/config_query.ksb.h"

namespace kyt_sdk_impl::KytSdkVocabularyChoice {

// Any thread may call this.
bool is_use_enc_vocabulary();

// For the start: chooses by the files in the configuration folder, under the names that the
// settings give them.
void set_is_use_enc_by_local_file();

// Chooses by what the backend offers, once the offered version lies in the folder. Returns whether
// the choice has changed: the words must be loaded then, even if no file is new.
bool set_is_use_enc_by_cfg_rsp(const ConfigQueryRsp& response, const KnownFiles& known);

// Chooses by the folder again, unless the backend has made the choice. The configuration thread
// calls this when files have changed, and the proc loop while the text check has no words.
void choose_again_by_local_file();

}  // namespace kyt_sdk_impl::KytSdkVocabularyChoice
