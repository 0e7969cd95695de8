using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks <c>static void Handler(Member sender, CS_X request)</c> as the receiver of that request. A wrapper's handler
/// names its id and takes the packet itself.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class ReceivesAttribute(CS_PROTOCOL wrapper = 0) : Attribute
{
    public CS_PROTOCOL Wrapper => wrapper;
}

/// <summary>
/// Runs the handler of a member's message in a transaction, which a refusal undoes. A message that has none is dropped.
/// </summary>
internal static class MessageRouter
{
    private static readonly Dictionary<CS_PROTOCOL, Action<RoomMember, CPacket>> Handlers = AttributeScanner
        .Methods<ReceivesAttribute>()
        .Select(found => Bind(found.Method, found.Mark.Wrapper))
        .ToDictionary();

    public static void Route(RoomMember sender, CPacket packet)
    {
        var id = (CS_PROTOCOL)packet.GetID();
        try
        {
            if (Handlers.TryGetValue(id, out var handle))
                sender.Service.Db.InTransaction(() => handle(sender, packet));
            else
                sender.Connection.Complain(id, "The service knows no such message.");
        }
        catch (Refusal refusal)
        {
            sender.Connection.Complain(id, refusal.Message);
        }
    }

    /// <summary>The codec leaves zeros for what is missing; the service refuses such a record.</summary>
    public static T ReadWhole<T>(this CPacket packet, T record)
        where T : class =>
        packet.Read(record) is var read && !packet.IsCutShort ? read : throw Refusal.BadRequest("It is cut short.");

    private static (CS_PROTOCOL, Action<RoomMember, CPacket>) Bind(MethodInfo handler, CS_PROTOCOL wrapper)
    {
        if (wrapper != 0)
            return (wrapper, handler.CreateDelegate<Action<RoomMember, CPacket>>());
        var request = handler.GetParameters()[1].ParameterType;
        var reading = typeof(MessageRouter).GetMethod(nameof(Reading), BindingFlags.Static | BindingFlags.NonPublic)!;
        return (
            Protocol.MessageId(request),
            (Action<RoomMember, CPacket>)reading.MakeGenericMethod(request).Invoke(null, [handler])!
        );
    }

    private static Action<RoomMember, CPacket> Reading<T>(MethodInfo handler)
        where T : CS_MESSAGE, new()
    {
        var handle = handler.CreateDelegate<Action<RoomMember, T>>();
        return (sender, packet) => handle(sender, packet.ReadWhole(new T()));
    }
}
