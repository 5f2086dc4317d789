#pragma once

#include <map>
#include <string>
#include <type_traits>
#include <vector>

#include "frame/all_services.h"
#include "frame/popups/pop_up.h"
#include "frame/type_name.h"

namespace frame {

/// Shows the game's pop-ups, each the single one of its class. There is no queue: what is shown last is on
/// top.
///
/// A pop-up is built from the template "PopUps/" and its class's name; a class without a template is built by
/// its own Build.
class IPopUpService : public IService {
  public:
    template <class T>
    T& ShowPopUp() {
        return dynamic_cast<T&>(Show(Name<T>(), &BuildPopUp<T>));
    }
    /// The pop-up, without showing it: bind its data and then call its own ShowPopUp.
    template <class T>
    T& GetPopUp() {
        return dynamic_cast<T&>(Get(Name<T>(), &BuildPopUp<T>));
    }
    template <class T>
    void RemovePopUp() {
        Remove(Name<T>());
    }
    /// Shows a pop-up whose class the configuration names, such as "RaceInfoPopUp". DefinePopUp must have
    /// made the class known.
    virtual bool TryShowPopUp(const std::string& typeName, PopUp*& popUp) = 0;

    template <class T>
    static void BuildPopUp(engine::Node& node) {
        if constexpr (std::is_default_constructible_v<T>) node.Add<T>().Build();
    }

  protected:
    using Builder = void (*)(engine::Node& node);
    virtual PopUp& Show(const std::string& name, Builder builder) = 0;
    virtual PopUp& Get(const std::string& name, Builder builder) = 0;
    virtual void Remove(const std::string& name) = 0;

  private:
    template <class T>
    static const std::string& Name() {
        static const std::string name = ShortTypeName(typeid(T));
        return name;
    }
};

void DefinePopUp(const std::string& name, void (*builder)(engine::Node& node));
/// Makes a pop-up's class known by its name, for TryShowPopUp.
template <class T>
void DefinePopUp() {
    DefinePopUp(ShortTypeName(typeid(T)), &IPopUpService::BuildPopUp<T>);
}

struct PopUpServiceData {
    /// Pop-ups that are already in the start scene; two of one class are an error.
    std::vector<engine::Ref<PopUp>> StartPopUps;
    /// The parent of all pop-ups; it lives for the whole run.
    engine::Ref<engine::Node> Parent;
};

class PopUpService : public IPopUpService {
  public:
    explicit PopUpService(PopUpServiceData data);
    bool TryShowPopUp(const std::string& typeName, PopUp*& popUp) override;
    int ActivePopUpsCount() const { return int(_activePopUps.size()); }

  protected:
    PopUp& Show(const std::string& name, Builder builder) override;
    PopUp& Get(const std::string& name, Builder builder) override;
    void Remove(const std::string& name) override;

  private:
    PopUp& Adopt(const std::string& name, PopUp& popUp);
    PopUpServiceData _data;
    std::map<std::string, engine::Ref<PopUp>> _popUps;
    /// The shown pop-ups. Their connections take them out of the list when they close.
    std::map<PopUp*, engine::Connection> _activePopUps;
};

}  // namespace frame
