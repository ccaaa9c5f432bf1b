// FixedResolver: as long as it exists, host names have the addresses that the test gives them, and
// no name server is asked. Numeric addresses resolve as usual, and other names are unknown. If a
// test makes another one, that one counts from then on. As soon as one of them is gone, the
// system's resolver is back.
//
//   FixedResolver names({{"proxy.test", {"127.0.0.5", "127.0.0.6"}}});
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

class FixedResolver {
 public:
  using Names = std::map<std::string, std::vector<std::string>>;

  // `before_look_up` runs on the thread that looks up a host's addresses. That thread can outlast
  // this object, if its caller has given up.
  explicit FixedResolver(Names names, std::function<void()> before_look_up = nullptr);
  ~FixedResolver();
  FixedResolver(const FixedResolver&) = delete;
  FixedResolver& operator=(const FixedResolver&) = delete;
};
