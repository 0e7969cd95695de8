using System.Collections.Frozen;

namespace P6NetCommon;

/// <summary>Pairs every id with the class of the same name.</summary>
public static class Protocol
{
    private static readonly FrozenDictionary<Type, CS_PROTOCOL> MessageIds = IdsOf<CS_PROTOCOL>();
    private static readonly FrozenDictionary<Type, CC_PROTOCOL> RecordIds = IdsOf<CC_PROTOCOL>();
    private static readonly FrozenDictionary<CC_PROTOCOL, Type> RecordTypes = RecordIds.ToFrozenDictionary(
        id => id.Value,
        id => id.Key
    );

    private static readonly Lazy<Task> Preparation = new(() =>
        Task.Run(() =>
        {
            foreach (var type in MessageIds.Keys.OrderBy(MessageId).Concat(RecordIds.Keys))
                RecordCodec.For(type).Prepare();
        })
    );

    public static CS_PROTOCOL MessageId(Type type) => IdOf(MessageIds, type);

    public static CC_PROTOCOL RecordId(Type type) => IdOf(RecordIds, type);

    /// <summary>An empty record of the class that a sub id names; <see cref="CC_NONE"/> when there is none.</summary>
    public static CC_RECORD CreateRecord(CC_PROTOCOL id) =>
        RecordTypes.TryGetValue(id, out var type) ? (CC_RECORD)Activator.CreateInstance(type)! : new CC_NONE();

    /// <summary>
    /// Compiles the serialisers in the background, so that no frame has to wait for the first message of a kind.
    /// </summary>
    public static Task Prepare() => Preparation.Value;

    private static TId IdOf<TId>(FrozenDictionary<Type, TId> ids, Type type) =>
        ids.TryGetValue(type, out var id)
            ? id
            : throw new InvalidOperationException($"{type.Name} has no line in {typeof(TId).Name}");

    private static FrozenDictionary<Type, TId> IdsOf<TId>()
        where TId : struct, Enum =>
        Enum.GetValues<TId>()
            .Select(id => (Id: id, Type: typeof(Protocol).Assembly.GetType($"{nameof(P6NetCommon)}.{id}")))
            .Where(pair => pair.Type != null)
            .ToFrozenDictionary(pair => pair.Type!, pair => pair.Id);
}
