#pragma once

#include <string>
#include <typeinfo>

namespace frame {

/// "ShopPopUp" for menu::ShopPopUp: what templates and configuration call a class.
std::string ShortTypeName(const std::type_info& type);

}  // namespace frame
