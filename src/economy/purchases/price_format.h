#pragma once

#include <functional>
#include <string>

/// Writes prices that the store does not know as the store would write them.
namespace economy::IAPConstants {

/// `getIso` returns the code of the store's currency, such as "EUR".
void Initialize(std::function<std::string()> getIso);
/// Writes a price in the same form as one of the store's: 2.5 like "€ 1,99" is "€ 2,50".
std::string FormatPriceFromTemplate(float price, const std::string& templateLocalizedString);
/// Writes a price in the store's currency: "$2.50", "2,50 €".
std::string ConvertFloatToCultureString(float price);

}  // namespace economy::IAPConstants
