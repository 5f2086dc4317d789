#pragma once

#include <string>
#include <typeinfo>

namespace frame {

/// A class's name without its namespace, as templates and configuration use it: "ShopPopUp" for
/// menu::ShopPopUp.
std::string ShortTypeName(const std::type_info& type);

}  // namespace frame
