using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks <c>static void Handler(RoomMember sender, CS_X request)</c> as the handler of the message <c>CS_X</c>.
/// </summary>
/// <param name="wrapper">
/// For messages that contain a record of another type. Such a handler names the message here and takes the packet:
/// <c>static void Handler(RoomMember sender, CPacket packet)</c>.
/// </param>
[AttributeUsage(AttributeTargets.Method)]
internal sealed class ReceivesAttribute(CS_PROTOCOL wrapper = 0) : Attribute
{
    public CS_PROTOCOL Wrapper => wrapper;
    public bool IsForWrapper => wrapper != 0;
}

/// <summary>Calls the handlers of the messages that players send to their rooms.</summary>
internal static class MessageRouter
{
    private static readonly Dictionary<CS_PROTOCOL, Action<RoomMember, CPacket>> Handlers = AttributeScanner
        .FindMethods<ReceivesAttribute>()
        .Select(found => CreateHandler(found.Method, found.Mark))
        .ToDictionary();

    /// <summary>
    /// Runs the handler of a message in a transaction. If the handler refuses the message, its changes are rolled back.
    /// </summary>
    public static void Route(RoomMember sender, CPacket packet)
    {
        var id = (CS_PROTOCOL)packet.GetID();
        try
        {
            if (Handlers.TryGetValue(id, out var handler))
                sender.Service.Db.InTransaction(() => handler(sender, packet));
            else
                sender.Connection.LogDropped(id, "The service knows no such message.");
        }
        catch (Refusal refusal)
        {
            sender.Connection.LogDropped(id, refusal.Message);
        }
    }

    /// <summary>
    /// Reads a record, and refuses the message if the packet ends too early. The missing members would otherwise be 0.
    /// </summary>
    public static T ReadComplete<T>(this CPacket packet, T record)
        where T : class
    {
        var result = packet.Read(record);
        return packet.IsCutShort ? throw Refusal.BadRequest("It is cut short.") : result;
    }

    /// <summary>
    /// Returns the id of the message that a marked method handles, and a delegate that reads and handles it.
    /// </summary>
    private static (CS_PROTOCOL, Action<RoomMember, CPacket>) CreateHandler(MethodInfo method, ReceivesAttribute mark)
    {
        // A wrapper is a message that contains a record of another type. For example, CS_BROADCASTING can contain a
        // chat line or a movement. So its handler gets the whole packet, and reads it itself.
        if (mark.IsForWrapper)
            return (mark.Wrapper, method.CreateDelegate<Action<RoomMember, CPacket>>());

        var messageType = method.GetParameters()[1].ParameterType;
        return (Protocol.MessageId(messageType), CreateReadingHandler(messageType, method));
    }

    /// <summary>
    /// Calls <see cref="CreateGenericReadingHandler{T}"/> with a type that is only known at run time.
    /// </summary>
    private static Action<RoomMember, CPacket> CreateReadingHandler(Type messageType, MethodInfo method)
    {
        var genericMethod = typeof(MessageRouter).GetMethod(
            nameof(CreateGenericReadingHandler),
            BindingFlags.Static | BindingFlags.NonPublic
        )!;
        object handler = genericMethod.MakeGenericMethod(messageType).Invoke(null, [method])!;
        return (Action<RoomMember, CPacket>)handler;
    }

    private static Action<RoomMember, CPacket> CreateGenericReadingHandler<T>(MethodInfo method)
        where T : CS_MESSAGE, new()
    {
        var handler = method.CreateDelegate<Action<RoomMember, T>>();
        return (sender, packet) => handler(sender, packet.ReadComplete(new T()));
    }
}
