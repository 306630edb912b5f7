#pragma once

#include "classroom/conference/units/Unit.h"

#include <memory>
#include <typeinfo>

/// A unit whose type is known only when it arrives, or none. Copies share the unit. Each family of units has a class
/// on this one, with the family's dispatcher.
class AnyPdu
{
public:
    AnyPdu() = default;
    template <WireUnit Unit>
    explicit AnyPdu(Unit unit) : type(unit.type)
    {
        if constexpr (requires { unit.channelId; })
            channelId = unit.channelId;
        if constexpr (requires { unit.source; })
            source = unit.source;
        held.reset(static_cast<Held *>(new Holder<Unit>(std::move(unit))));
    }

    explicit operator bool() const { return held != nullptr; }
    [[nodiscard]] std::uint16_t GetType() const { return type; }
    /// Who has sent the unit and where it is going; 0 for the units that do not say.
    [[nodiscard]] std::uint32_t GetSource() const { return source; }
    [[nodiscard]] std::uint32_t GetChannelId() const { return channelId; }
    /// For Encode and Describe. There must be a unit.
    [[nodiscard]] UnitView View() const { return held->view; }

    /// The unit, if it is of that type.
    template <WireUnit Unit>
    [[nodiscard]] const Unit *As() const
    {
        return held && held->kind == typeid(Unit) ? static_cast<const Unit *>(held->unit) : nullptr;
    }

    /// Calls the handler with the unit if it is of one of the types, and tells whether it was:
    ///     pdu.Dispatch<CUcSvrJoinConfRspn, CUcSvrLeaveConfRspn>([this](const auto &unit) { Handle(unit); })
    template <WireUnit... Units, class Handler>
    bool Dispatch(Handler &&handler) const
    {
        const AnyPdu kept = *this; // the handler may end whatever holds this
        return ((kept.type == Units::type && kept.As<Units>() && (handler(*kept.As<Units>()), true)) || ...);
    }

protected:
    /// An empty message reads as `none`.
    template <class Type>
    static Type ReadType(CDataPackage &package, Type none = 10)
    {
        package.Read(&none, sizeof none);
        return none;
    }

    /// Reads the body of a unit whose type has been read. The unit is kept whatever the result.
    template <WireUnit Unit>
    int Read(CDataPackage &package, Unit unit = {})
    {
        const int result = Decode(package, unit);
        *this = AnyPdu(std::move(unit));
        return result;
    }

    /// A dispatcher, made of the list of its types. It has no result for a type that is not among them.
    template <WireUnit... Units>
    std::optional<int> ReadOneOf(std::uint16_t wanted, CDataPackage &package)
    {
        *this = {};
        std::optional<int> result;
        const auto readIfWanted = [&]<class Unit>(std::type_identity<Unit>) {
            if (wanted == Unit::type)
                result = Read<Unit>(package);
        };
        (readIfWanted(std::type_identity<Units>()), ...);
        return result;
    }

private:
    struct Held {
        Held(const std::type_info &kind, const void *unit, UnitView view) : kind(kind), unit(unit), view(view) {}
        virtual ~Held() = default;

        const std::type_info &kind;
        const void *unit;
        UnitView view;
    };

    template <class Unit>
    struct Value {
        Unit value;
    };

    template <class Unit>
    struct Holder : Value<Unit>, Held {
        explicit Holder(Unit &&unit) : Value<Unit>{std::move(unit)}, Held(typeid(Unit), &this->value, this->value) {}
    };

    std::shared_ptr<const Held> held;
    std::uint16_t type = 0;
    std::uint32_t source = 0, channelId = 0;
};
