/*
 * Runs ICE for one stream of UDP components through libnice. The agent is built and starts
 * gathering in newIceAgent; once that is told, its credentials and candidates can go to the peer,
 * and startChecks takes in the peer's. The signals of the library then lead to a single verdict,
 * after which selectedPair gives the path of each component. All callbacks pass through the queue
 * of the pump timer, so they run from Qt's event loop and not inside libnice.
 */
#include "messaging/calls/ice/IceAgent.h"

#include <QTimer>

#undef signals // the name of a field in GLib's headers
#include <nice/agent.h>

namespace {

// libnice numbers the streams of an agent from 1, and gather adds just one; it fails if the number
// differs.
constexpr guint stream = 1;
// In the order of NiceCandidateType.
const QStringList typeNames{"host", "srflx", "prflx", "relay"};

Endpoint endpointOf(const NiceAddress &address)
{
    // An address that was never set becomes a null endpoint, the counterpart of what addressOf
    // makes of one.
    if (!nice_address_is_valid(&address))
        return {};
    return {QHostAddress(&address.s.addr), quint16(nice_address_get_port(&address))};
}

NiceAddress addressOf(const Endpoint &endpoint)
{
    NiceAddress address;
    nice_address_init(&address);
    // A null endpoint, or one that libnice cannot parse, leaves the address as nice_address_init
    // made it, without a family.
    if (!endpoint.isNull() && nice_address_set_from_string(&address, qPrintable(endpoint.address.toString())))
        nice_address_set_port(&address, endpoint.port);
    return address;
}

IceCandidate candidateOf(const NiceCandidate &its)
{
    return {int(its.component_id), typeNames.value(its.type), its.foundation,
            its.priority,          endpointOf(its.addr),      endpointOf(its.base_addr)};
}

// The caller owns the result; startChecks puts it into a list that freeCandidates releases.
NiceCandidate *newCandidate(const IceCandidate &ours)
{
    NiceCandidate *its = nice_candidate_new(NiceCandidateType(typeNames.indexOf(ours.type)));
    its->stream_id = stream;
    its->component_id = ours.component;
    its->transport = NICE_CANDIDATE_TRANSPORT_UDP;
    its->priority = ours.priority;
    its->addr = addressOf(ours.address);
    its->base_addr = addressOf(ours.base);
    // The library's field is an array of fixed size: a longer foundation is cut, and the end mark
    // is always written.
    g_strlcpy(its->foundation, qPrintable(ours.foundation), sizeof its->foundation);
    return its;
}

// Frees the candidates along with the list; an empty list is null and does no harm.
void freeCandidates(GSList *list) { g_slist_free_full(list, GDestroyNotify(nice_candidate_free)); }

class NiceIceAgent : public IceAgent
{
public:
    explicit NiceIceAgent(const Options &options) : options(options)
    {
        // Qt's event loop is GLib's, unless the environment says otherwise.
        if (context == g_main_context_default()) {
            // The private context takes over the place of the default one, whose reference is
            // given back at once. So the destructor has exactly one reference to release in either
            // case.
            g_main_context_unref(std::exchange(context, g_main_context_new()));
            pump.callOnTimeout([this] {
                // Handles whatever is ready and returns without waiting, since a blocking turn
                // would hold up Qt's event loop.
                while (g_main_context_iteration(context, false)) {
                }
            });
            pump.start(5);
        }
        agent = nice_agent_new(context, NICE_COMPATIBILITY_RFC5245);
        g_object_set(agent, "controlling-mode", options.role == IceRole::Controlling, "upnp", false, "ice-tcp", false,
                     "stun-max-retransmissions", 7, nullptr);
        // Without a server the property stays unset, and gathering yields no server-reflexive
        // candidates.
        if (const Endpoint &server = options.stunServer; !server.isNull())
            g_object_set(agent, "stun-server", qPrintable(server.address.toString()), "stun-server-port",
                         guint(server.port), nullptr);
        g_signal_connect(agent, "candidate-gathering-done", G_CALLBACK(onGathered), this);
        g_signal_connect(agent, "new-selected-pair-full", G_CALLBACK(onSelected), this);
        g_signal_connect(agent, "component-state-changed", G_CALLBACK(onState), this);
    }

    ~NiceIceAgent() override
    {
        // The handlers hold a bare pointer to this object, so they go before the agent does:
        // others may still hold a reference to it, and its end could emit signals. Calls that are
        // already queued vanish with the pump, which is their receiver.
        g_signal_handlers_disconnect_by_data(agent, this);
        g_object_unref(agent);
        g_main_context_unref(context);
    }

    bool gather()
    {
        NiceAddress local = addressOf({options.localAddress});
        // Naming an address keeps libnice from gathering on every interface it finds.
        if (!nice_agent_add_local_address(agent, &local) || nice_agent_add_stream(agent, options.components) != stream)
            return false;
        // With an empty ufrag the credentials that libnice made up for the stream stay in force.
        // Own ones have to be set before gathering, as the peer is told them with the candidates.
        if (const auto &[ufrag, pwd] = options.credentials; !ufrag.isEmpty())
            nice_agent_set_local_credentials(agent, stream, qPrintable(ufrag), qPrintable(pwd));
        // Only an agent that receives data reads its sockets at all.
        const auto ignore = [](NiceAgent *, guint, guint, guint, gchar *, gpointer) {};
        // Components count from 1 in ICE, so a voice call with two of them attaches 1 and 2. They
        // use the context that the agent was built with, the one that is being run.
        for (int component = 1; component <= options.components; ++component)
            nice_agent_attach_recv(agent, stream, component, context, ignore, nullptr);
        return nice_agent_gather_candidates(agent, stream);
    }

    IceCredentials credentials() const override
    {
        // The library hands over copies, which are freed on return, after the result has been
        // built from them.
        g_autofree gchar *ufrag = nullptr, *pwd = nullptr;
        nice_agent_get_local_credentials(agent, stream, &ufrag, &pwd);
        return {ufrag, pwd};
    }

    QList<IceCandidate> candidates(int component) const override
    {
        QList<IceCandidate> all;
        // The list and its candidates are copies that belong to the caller, hence the freeing
        // below.
        GSList *list = nice_agent_get_local_candidates(agent, stream, component);
        for (const GSList *item = list; item; item = item->next)
            all << candidateOf(*static_cast<NiceCandidate *>(item->data));
        freeCandidates(list);
        return all;
    }

    // Each component needs at least one usable candidate. With two components and candidates for
    // the first alone, the first is handed over, the list of the second stays null, and the result
    // is false.
    bool startChecks(const IceCredentials &remote, const QList<IceCandidate> &candidates) override
    {
        bool started = !remote.ufrag.isEmpty() && !remote.pwd.isEmpty()
            && nice_agent_set_remote_credentials(agent, stream, qPrintable(remote.ufrag), qPrintable(remote.pwd));
        for (int component = 1; started && component <= options.components; ++component) {
            GSList *list = nullptr;
            for (const IceCandidate &candidate : candidates)
                if (candidate.component == component && !candidate.address.isNull())
                    list = g_slist_append(list, newCandidate(candidate));
            // The library copies the candidates, so the list is freed whether or not they were
            // accepted. It returns how many it added, or a negative number on failure.
            started = list && nice_agent_set_remote_candidates(agent, stream, component, list) > 0;
            freeCandidates(list);
        }
        return started;
    }

    std::optional<Pair> selectedPair(int component) const override
    {
        NiceCandidate *local = nullptr, *remote = nullptr;
        // This reference to the socket ends with the method, while the agent keeps its own. The
        // descriptor in the pair is not a duplicate: whoever needs it beyond the agent's life has
        // to duplicate it first.
        g_autoptr(GSocket) socket = nice_agent_get_selected_socket(agent, stream, component);
        if (!socket || !nice_agent_get_selected_pair(agent, stream, component, &local, &remote))
            return {};
        // Both candidates still belong to the agent, so they are copied into our own type here and
        // not freed.
        return Pair{candidateOf(*local), candidateOf(*remote), g_socket_get_fd(socket)};
    }

private:
    static void onGathered(NiceAgent *, guint, NiceIceAgent *self) { self->tellOnce(self->options.gathered); }

    // The state READY would come two seconds later where a candidate is dead.
    static void onSelected(NiceAgent *, guint, guint component, NiceCandidate *, NiceCandidate *, NiceIceAgent *self)
    {
        // A component may be selected again when a better pair turns up, and the set counts it
        // once. With two components, the signals 1, 1, 2 complete the negotiation at the third.
        self->selected.insert(component);
        if (self->selected.size() == self->options.components)
            self->tellOnce(self->options.completed, true);
    }

    static void onState(NiceAgent *, guint, guint component, guint state, NiceIceAgent *self)
    {
        // A single failed component fails the whole, unless it already had a pair. Success and
        // failure share one callback, so the first verdict stands.
        if (state == NICE_COMPONENT_STATE_FAILED && !self->selected.contains(component))
            self->tellOnce(self->options.completed, false);
    }

    // Not from within the library, which would not survive its agent's end.
    template <typename Callback, typename... Arguments>
    void tellOnce(Callback &callback, Arguments... arguments)
    {
        // The callback is emptied as it is queued, so a later signal finds nothing to call. The
        // arguments are bound by value, because the signal handler has returned by the time they
        // are used.
        if (callback)
            QMetaObject::invokeMethod(&pump, std::bind(std::exchange(callback, {}), arguments...),
                                      Qt::QueuedConnection);
    }

    Options options;
    // Taken from the thread that builds the agent. The constructor replaces it when it is the
    // default context.
    GMainContext *context = g_main_context_ref_thread_default();
    // Turns the private context, if there is one; in any case it is the receiver of the queued
    // callbacks, even when it never ticks.
    QTimer pump;
    NiceAgent *agent = nullptr;
    QSet<guint> selected;
};

}

IceAgent *newIceAgent(const IceAgent::Options &options)
{
    auto agent = std::make_unique<NiceIceAgent>(options);
    // When gathering cannot begin, the agent is destroyed here and the caller gets null; otherwise
    // the caller owns it.
    return agent->gather() ? agent.release() : nullptr;
}
