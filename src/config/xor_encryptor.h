#pragma once

#include <string>
#include <string_view>

/// A form in which configuration documents can be published. The key ships with the game, so this only hides
/// them from casual eyes: nothing secret belongs into such a document.
namespace config::XOREncryptor {

std::string Encrypt(std::string_view text);
/// Throws on anything that is not padded Base64.
std::string Decrypt(std::string_view text);

}  // namespace config::XOREncryptor
