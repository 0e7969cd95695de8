using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using System.Text;
using static System.Linq.Expressions.Expression;

namespace P6NetLib;

/// <summary>
/// Chooses the encoding of a value by its declared type and spells it as an expression over a packet.
/// </summary>
internal abstract class ValueCodec
{
    private static readonly ConcurrentDictionary<Type, ValueCodec> Codecs = new();

    private static readonly Dictionary<Type, (string Writer, string Reader)> Simple = new()
    {
        [typeof(bool)] = (nameof(CPacket.WriteBool), nameof(CPacket.ReadBool)),
        [typeof(byte)] = (nameof(CPacket.WriteByte), nameof(CPacket.ReadByte)),
        [typeof(sbyte)] = (nameof(CPacket.WriteSByte), nameof(CPacket.ReadSByte)),
        [typeof(char)] = (nameof(CPacket.WriteChar), nameof(CPacket.ReadChar)),
        [typeof(short)] = (nameof(CPacket.WriteShort), nameof(CPacket.ReadShort)),
        [typeof(ushort)] = (nameof(CPacket.WriteUShort), nameof(CPacket.ReadUShort)),
        [typeof(int)] = (nameof(CPacket.WriteInt), nameof(CPacket.ReadInt)),
        [typeof(uint)] = (nameof(CPacket.WriteUint), nameof(CPacket.ReadUInt)),
        [typeof(long)] = (nameof(CPacket.WriteLong), nameof(CPacket.ReadLong)),
        [typeof(ulong)] = (nameof(CPacket.WriteULong), nameof(CPacket.ReadULong)),
        [typeof(float)] = (nameof(CPacket.WriteFloat), nameof(CPacket.ReadFloat)),
        [typeof(double)] = (nameof(CPacket.WriteDouble), nameof(CPacket.ReadDouble)),
        [typeof(string)] = (nameof(CPacket.WriteString), nameof(CPacket.ReadString)),
        [typeof(byte[])] = (nameof(CPacket.WriteBytes), nameof(CPacket.ReadBytes)),
        [typeof(TimeSpan)] = (nameof(CPacket.WriteTimeSpan), nameof(CPacket.ReadTimeSpan)),
        [typeof(DateTime)] = (nameof(CPacket.WriteDateTime), nameof(CPacket.ReadDateTime)),
        [typeof(CPacket)] = (nameof(CPacket.WriteCPacket), nameof(CPacket.ReadCPacket)),
    };

    // The type codes of pre-data items are the framework's own.
    private static readonly Dictionary<TypeCode, object> PreDataDefaults = Simple
        .Keys.Where(type => Type.GetTypeCode(type) != TypeCode.Object)
        .ToDictionary(Type.GetTypeCode, type => type == typeof(string) ? "" : Activator.CreateInstance(type)!);

    public static ValueCodec For(Type type) =>
        Codecs.GetOrAdd(type, static type =>
            (ValueCodec)Activator.CreateInstance(typeof(ValueCodec<>).MakeGenericType(type))!
        );

    public static object? DefaultOf(TypeCode code) => PreDataDefaults.GetValueOrDefault(code);

    /// <summary>The type that stands on the wire: an enumeration travels as its underlying integer.</summary>
    public static Type WireType(Type type) => type.IsEnum ? Enum.GetUnderlyingType(type) : type;

    public static Expression Invoke(
        Expression packet,
        string method,
        Type[] typeArguments,
        params Expression[] arguments
    )
    {
        var target = typeof(CPacket).GetMethod(
            method,
            BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic
        )!;
        return Call(packet, typeArguments.Length == 0 ? target : target.MakeGenericMethod(typeArguments), arguments);
    }

    public static Expression Writing(Expression packet, Expression value)
    {
        var type = WireType(value.Type);
        if (Simple.TryGetValue(type, out var pair))
            return Invoke(packet, pair.Writer, [], Convert(value, type));

        return ElementOf(type) is { } element
            ? Invoke(packet, nameof(CPacket.WriteList), [element], value, Constant(For(element)))
            : Invoke(packet, nameof(CPacket.WriteNested), [], value, Constant(RecordCodec.For(type)));
    }

    /// <summary>Reads into <paramref name="place"/> and yields whether that succeeded.</summary>
    public static Expression Reading(Expression packet, Expression place, Expression bound) =>
        AndAlso(Invoke(packet, nameof(CPacket.IsBefore), [], bound), ReadingUnbounded(packet, place, bound));

    public abstract void Write(CPacket packet, object? value);

    public abstract bool Read(CPacket packet, ref object? value, int bound);

    private static Expression ReadingUnbounded(Expression packet, Expression place, Expression bound)
    {
        if (place.Type.IsEnum)
        {
            var number = Variable(WireType(place.Type));
            var store = Block(Assign(place, Convert(number, place.Type)), Constant(true));
            return Block([number], AndAlso(ReadingUnbounded(packet, number, bound), store));
        }

        if (Simple.TryGetValue(place.Type, out var pair))
            return Invoke(packet, pair.Reader, [], place);

        return ElementOf(place.Type) is { } element
            ? Invoke(packet, nameof(CPacket.ReadList), [element], place, Constant(For(element)), bound)
            : Invoke(packet, nameof(CPacket.ReadNested), [], place, Constant(RecordCodec.For(place.Type)));
    }

    private static Type? ElementOf(Type type) =>
        type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>) ? type.GenericTypeArguments[0] : null;
}

/// <summary>The compiled encoding of one type, for list elements and pre-data.</summary>
internal sealed class ValueCodec<T> : ValueCodec
{
    public ValueCodec()
    {
        var packet = Parameter(typeof(CPacket));
        var value = Parameter(typeof(T));
        var place = Parameter(typeof(T).MakeByRefType());
        var bound = Parameter(typeof(int));
        WriteValue = Lambda<Action<CPacket, T>>(Writing(packet, value), packet, value).Compile();
        ReadValue = Lambda<Reader>(Reading(packet, place, bound), packet, place, bound).Compile();
        Create = Lambda<Func<T>>(Fresh()).Compile();
    }

    public delegate bool Reader(CPacket packet, ref T value, int bound);

    /// <summary>The name that opens a list of this type.</summary>
    public byte[] Name { get; } = Encoding.UTF8.GetBytes(typeof(T).Name);

    /// <summary>A list of these has the same bytes in memory as on the wire.</summary>
    public bool IsPlainNumber { get; } = typeof(T).IsPrimitive;

    public Action<CPacket, T> WriteValue { get; }

    public Reader ReadValue { get; }

    public Func<T> Create { get; }

    public override void Write(CPacket packet, object? value) => WriteValue(packet, (T)value!);

    public override bool Read(CPacket packet, ref object? value, int bound)
    {
        var typed = value is T held ? held : default!;
        var read = ReadValue(packet, ref typed, bound);
        value = read ? typed : value;
        return read;
    }

    private static Expression Fresh() =>
        typeof(T).GetConstructor([]) is { } constructor ? New(constructor)
        : typeof(T) == typeof(string) ? Constant("")
        : Default(typeof(T));
}
