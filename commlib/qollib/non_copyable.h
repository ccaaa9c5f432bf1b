#pragma once

class QOL_NON_Copyable {
 public:
  QOL_NON_Copyable(const QOL_NON_Copyable&) = delete;
  QOL_NON_Copyable& operator=(const QOL_NON_Copyable&) = delete;

 protected:
  QOL_NON_Copyable() = default;
  ~QOL_NON_Copyable() = default;
};
