using System.Collections.Frozen;
using System.Reflection;

namespace Orvane.Game;

/// <summary>
/// Which operation of the network controller receives which message. A feature needs no entry here: its share of the
/// controller declares <c>OnCS_…(KQ_Session? vHOST, CS_X vMSG)</c>, and the record's class says which message that is
/// for.
/// </summary>
public static class MessageTable
{
    private static readonly FrozenDictionary<CS_PROTOCOL, Receiver> Receivers = (
        from method in typeof(KQ_NetworkCtrl).GetMethods()
        where method.Name.StartsWith("OnCS_", StringComparison.Ordinal)
        let record = method.GetParameters()[^1].ParameterType
        where record.IsSubclassOf(typeof(CS_MESSAGE))
        select KeyValuePair.Create(Protocol.MessageId(record), Bind(method, record))
    ).ToFrozenDictionary();

    public delegate void Receiver(KQ_NetworkCtrl vCtrl, KQ_Session? vHOST, CPacket vMSG);

    public static Receiver? Find(CS_PROTOCOL eID) => Receivers.GetValueOrDefault(eID);

    /// <summary>None for a message that ends too early, since the codec leaves zeros for what is missing.</summary>
    public static T? ReadWhole<T>(CPacket vMSG, T vRecord)
        where T : class
    {
        vRecord = vMSG.Read(vRecord);
        if (!vMSG.IsCutShort)
            return vRecord;
        Log.Warning($"The message {(CS_PROTOCOL)vMSG.GetID()} is dropped: it is cut short.");
        return null;
    }

    private static Receiver Bind(MethodInfo vHandler, Type vRecord) =>
        (Receiver)
            typeof(MessageTable)
                .GetMethod(nameof(Reading), BindingFlags.Static | BindingFlags.NonPublic)!
                .MakeGenericMethod(vRecord)
                .Invoke(null, [vHandler])!;

    private static Receiver Reading<T>(MethodInfo vHandler)
        where T : CS_MESSAGE, new()
    {
        var onHandle = vHandler.CreateDelegate<Action<KQ_NetworkCtrl, KQ_Session?, T>>();
        return (vCtrl, vHOST, vMSG) =>
        {
            if (ReadWhole(vMSG, new T()) is { } vRecord)
                onHandle(vCtrl, vHOST, vRecord);
        };
    }
}
