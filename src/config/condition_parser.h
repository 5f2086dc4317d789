#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// The language in which configurations ask about the player: "level >= 5 && no_ads == false". It has words,
/// operators and parentheses. A word is a variable when one has that name, else a constant text. There are no
/// quotes and no unary operators. Both sides of "&&" and "||" are always evaluated.
namespace config {

/// Reads the present value of a variable; throws when there is none.
using Variable = std::function<std::string()>;
using Predicate = std::function<bool()>;

/// "HAS" and "HAST" are plain words here; the other operators end a word only when they begin with '<' or
/// '>', so "level==5" is a single word.
class Tokenizer {
  public:
    static std::vector<std::string> Tokenize(std::string_view text);
};

/// An operand: a text, constant or read from a variable, or the result of another operator.
struct TextOperand {
    std::string word;
    std::shared_ptr<const Variable> variable;  ///< None for a constant.
};
using Operand = std::variant<TextOperand, Predicate>;

/// The ten operators. Operands of the wrong type are an error when the condition is compiled.
class OperatorEvaluator {
  public:
    static bool IsOperator(const std::string& token);
    static Predicate ApplyOperator(Operand left, Operand right, const std::string& token);
    /// A higher number binds tighter; -1 for anything that is no operator.
    static int GetPriority(const std::string& token);
};

class IVariableProvider {
  public:
    virtual ~IVariableProvider() = default;
    virtual bool IsVariable(const std::string& token) const = 0;
    virtual std::shared_ptr<const Variable> GetVariable(const std::string& name) const = 0;
};

class VariableProvider : public IVariableProvider {
  public:
    using Variables = std::map<std::string, std::shared_ptr<const Variable>>;
    explicit VariableProvider(Variables variables) : _variables(std::move(variables)) {}
    bool IsVariable(const std::string& token) const override { return _variables.contains(token); }
    std::shared_ptr<const Variable> GetVariable(const std::string& name) const override;

  private:
    Variables _variables;
};

/// Turns a text into a predicate that reads the variables anew each time. Nothing ever throws: a text that
/// does not compile is reported once and never holds, and a failure while evaluating is reported and counts
/// as false.
class ConditionParser {
  public:
    explicit ConditionParser(std::shared_ptr<const IVariableProvider> variables)
        : _variables(std::move(variables)) {}
    bool Parse(const std::string& text) const { return (*CompileCondition(text))(); }
    std::shared_ptr<const Predicate> CompileCondition(const std::string& text) const;

  private:
    Predicate BuildCondition(const std::string& text) const;
    std::shared_ptr<const IVariableProvider> _variables;
};

}  // namespace config
