using System.Collections.Frozen;

namespace P6NetCommon;

/// <summary>Finds the id of a message or record class, and the class of an id. Both have the same name.</summary>
public static class Protocol
{
    private static readonly FrozenDictionary<Type, CS_PROTOCOL> MessageIds = GetIds<CS_PROTOCOL>();
    private static readonly FrozenDictionary<Type, CC_PROTOCOL> RecordIds = GetIds<CC_PROTOCOL>();
    private static readonly FrozenDictionary<CC_PROTOCOL, Type> RecordTypes = RecordIds.ToFrozenDictionary(
        id => id.Value,
        id => id.Key
    );

    private static readonly Lazy<Task> Preparation = new(() => Task.Run(PrepareCodecs));

    public static CS_PROTOCOL MessageId(Type type) => IdOf(MessageIds, type);

    public static CC_PROTOCOL RecordId(Type type) => IdOf(RecordIds, type);

    /// <summary>
    /// Creates an empty record for an id that was read from a packet. Returns <see cref="CC_NONE"/> if the id is not
    /// known.
    /// </summary>
    public static CC_RECORD CreateRecord(CC_PROTOCOL id) =>
        RecordTypes.TryGetValue(id, out var type) ? (CC_RECORD)Activator.CreateInstance(type)! : new CC_NONE();

    /// <summary>
    /// Compiles the code that reads and writes messages, on another thread. Otherwise the first message of each kind
    /// would delay a frame.
    /// </summary>
    public static Task Prepare() => Preparation.Value;

    private static void PrepareCodecs()
    {
        // Begins with the lowest ids, because the login needs these messages first.
        foreach (var messageType in MessageIds.Keys.OrderBy(MessageId))
            RecordCodec.For(messageType).Prepare();

        foreach (var recordType in RecordIds.Keys)
            RecordCodec.For(recordType).Prepare();
    }

    private static TId IdOf<TId>(FrozenDictionary<Type, TId> ids, Type type) =>
        ids.TryGetValue(type, out var id)
            ? id
            : throw new InvalidOperationException($"{type.Name} has no line in {typeof(TId).Name}");

    /// <summary>Finds the class for each value of an enumeration of ids. Ids without a class are left out.</summary>
    private static FrozenDictionary<Type, TId> GetIds<TId>()
        where TId : struct, Enum =>
        Enum.GetValues<TId>()
            .Select(id => (Id: id, Type: typeof(Protocol).Assembly.GetType($"{nameof(P6NetCommon)}.{id}")))
            .Where(pair => pair.Type != null)
            .ToFrozenDictionary(pair => pair.Type!, pair => pair.Id);
}
