using System.Collections.Frozen;
using System.Reflection;

namespace Orvane.Game;

/// <summary>
/// Finds the method of <see cref="KQ_NetworkCtrl"/> that receives a message. A new feature needs no entry here: its
/// part of that class declares a method <c>OnCS_…(KQ_Session? vHOST, CS_X vMSG)</c>, which then receives all messages
/// of the type CS_X.
/// </summary>
public static class MessageTable
{
    private static readonly FrozenDictionary<CS_PROTOCOL, Receiver> Receivers = (
        from method in typeof(KQ_NetworkCtrl).GetMethods()
        where method.Name.StartsWith("OnCS_", StringComparison.Ordinal)
        let messageType = method.GetParameters()[^1].ParameterType
        where messageType.IsSubclassOf(typeof(CS_MESSAGE))
        select KeyValuePair.Create(Protocol.MessageId(messageType), CreateReceiver(method, messageType))
    ).ToFrozenDictionary();

    /// <summary>Reads a message and passes it to the method that receives it.</summary>
    public delegate void Receiver(KQ_NetworkCtrl vCtrl, KQ_Session? vHOST, CPacket vMSG);

    /// <summary>Returns the receiver of a message, or null if no method receives it.</summary>
    public static Receiver? Find(CS_PROTOCOL eID) => Receivers.GetValueOrDefault(eID);

    /// <summary>
    /// Reads a message into a record. Returns null if the message is too short: otherwise the missing values would be
    /// zeros.
    /// </summary>
    public static T? ReadWhole<T>(CPacket vMSG, T vRecord)
        where T : class
    {
        vRecord = vMSG.Read(vRecord);
        if (!vMSG.IsCutShort)
            return vRecord;

        Log.Warning($"The message {(CS_PROTOCOL)vMSG.GetID()} is dropped: it is cut short.");
        return null;
    }

    /// <summary>
    /// Creates the receiver for a method. The type of its message is known only at run time, so this calls a generic
    /// method by reflection.
    /// </summary>
    private static Receiver CreateReceiver(MethodInfo vMethod, Type vMessageType)
    {
        var vGenericMethod = typeof(MessageTable).GetMethod(
            nameof(CreateTypedReceiver),
            BindingFlags.Static | BindingFlags.NonPublic
        )!;
        return (Receiver)vGenericMethod.MakeGenericMethod(vMessageType).Invoke(null, [vMethod])!;
    }

    private static Receiver CreateTypedReceiver<T>(MethodInfo vMethod)
        where T : CS_MESSAGE, new()
    {
        var onMessage = vMethod.CreateDelegate<Action<KQ_NetworkCtrl, KQ_Session?, T>>();
        return (vCtrl, vHOST, vMSG) =>
        {
            if (ReadWhole(vMSG, new T()) is { } vRecord)
                onMessage(vCtrl, vHOST, vRecord);
        };
    }
}
