using System.Collections.Frozen;
using System.Reflection;

namespace Orvane.Game;

/// <summary>
/// Which operation of the network controller receives which message. A feature needs no entry here: its share of the controller
/// declares <c>OnCS_…(KQ_Session? vHOST, CS_X vMSG)</c>, and the record's class says which message that is for.
/// </summary>
public static class MessageTable
{
    private static readonly FrozenDictionary<CS_PROTOCOL, Receiver> Receivers = (
        from method in typeof(KQ_NetworkCtrl).GetMethods()
        where method.Name.StartsWith("OnCS_", StringComparison.Ordinal)
        let record = method.GetParameters()[^1].ParameterType
        where record.IsSubclassOf(typeof(CS_MESSAGE))
        select KeyValuePair.Create(Protocol.MessageId(record), Bind(method, record))).ToFrozenDictionary();

    public delegate void Receiver(KQ_NetworkCtrl vCtrl, KQ_Session? vHOST, CPacket vMSG);

    /// <summary>Messages of features that the game does not have yet. Whoever writes a receiver takes its message off this list.</summary>
    public static IReadOnlySet<CS_PROTOCOL> Unheard { get; } = FrozenSet.Create(
        // Stages and the town
        CS_PROTOCOL.CS_SAVESTAGERESOURCE_ACK,
        CS_PROTOCOL.CS_SAVESTAGEITEM_ACK,
        CS_PROTOCOL.CS_EVENT_ACK,
        CS_PROTOCOL.CS_ENABLEEVENT_ACK,
        CS_PROTOCOL.CS_FRIENDINVITE_ACK,

        // Dungeons and mercenaries
        CS_PROTOCOL.CS_RAIDSTART_ACK,
        CS_PROTOCOL.CS_CONQUESTPLAYER_ACK,
        CS_PROTOCOL.CS_CONQUESTREWARD_ACK,
        CS_PROTOCOL.CS_TAKEITEM_ACK,
        CS_PROTOCOL.CS_THEEND_ACK,
        CS_PROTOCOL.CS_MERCENARY_ACK,
        CS_PROTOCOL.CS_MERCENARYRANK_ACK,

        // Chat and friends
        CS_PROTOCOL.CS_CHAT_ACK,
        CS_PROTOCOL.CS_SHOWOFF,
        CS_PROTOCOL.CS_WHISPER_ACK,
        CS_PROTOCOL.CS_FRIEND_ACK,
        CS_PROTOCOL.CS_FRIENDINSQUARE_ACK,

        // Battles between players
        CS_PROTOCOL.CS_MELEEBUFF_ACK,
        CS_PROTOCOL.CS_MELEEBETTING_ACK,
        CS_PROTOCOL.CS_MELEENOTICE_ACK,

        // Guilds and their wars
        CS_PROTOCOL.CS_GUILD_ACK,
        CS_PROTOCOL.CS_GUILDMEMBERCON_ACK,
        CS_PROTOCOL.CS_GUILDBATTLEINFO_ACK,
        CS_PROTOCOL.CS_TERRITORY_ACK,
        CS_PROTOCOL.CS_TERRITORYEND_ACK,
        CS_PROTOCOL.CS_TERRITORYREWARD_ACK,
        CS_PROTOCOL.CS_PLUNDER_ACK,
        CS_PROTOCOL.CS_PLUNDERPOINT_ACK,
        CS_PROTOCOL.CS_PLUNDERRESULT_ACK,
        CS_PROTOCOL.CS_PLUNDERREWARD_ACK);

    public static Receiver? Find(CS_PROTOCOL eID) => Receivers.GetValueOrDefault(eID);

    private static Receiver Bind(MethodInfo handler, Type record) => (Receiver)typeof(MessageTable)
        .GetMethod(nameof(Reading), BindingFlags.Static | BindingFlags.NonPublic)!.MakeGenericMethod(record).Invoke(null, [handler])!;

    private static Receiver Reading<T>(MethodInfo handler)
        where T : CS_MESSAGE, new()
    {
        var handle = handler.CreateDelegate<Action<KQ_NetworkCtrl, KQ_Session?, T>>();
        return (vCtrl, vHOST, vMSG) => handle(vCtrl, vHOST, vMSG.Read(new T()));
    }
}
