using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using System.Text;
using static System.Linq.Expressions.Expression;

namespace P6NetLib;

/// <summary>
/// Writes and reads values of one type. The static methods build the expressions that are compiled for this, both here
/// and in <see cref="RecordCodec"/>.
/// </summary>
internal abstract class ValueCodec
{
    private static readonly ConcurrentDictionary<Type, ValueCodec> Codecs = new();

    // Types for which CPacket has methods of its own.
    private static readonly Dictionary<Type, (string Writer, string Reader)> SimpleTypes = new()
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

    // Messages describe the type of a routing value with .NET's type codes.
    private static readonly Dictionary<TypeCode, object> PreDataDefaults = SimpleTypes
        .Keys.Where(type => Type.GetTypeCode(type) != TypeCode.Object)
        .ToDictionary(Type.GetTypeCode, type => type == typeof(string) ? "" : Activator.CreateInstance(type)!);

    public static ValueCodec For(Type type) =>
        Codecs.GetOrAdd(type, static type =>
            (ValueCodec)Activator.CreateInstance(typeof(ValueCodec<>).MakeGenericType(type))!
        );

    /// <summary>
    /// Returns 0 or an empty text for a type code, as the first value for the packet to read into. Returns null if
    /// messages cannot contain the type.
    /// </summary>
    public static object? DefaultOf(TypeCode code) => PreDataDefaults.GetValueOrDefault(code);

    /// <summary>Returns the type that a message contains for a field. Enumerations are sent as integers.</summary>
    public static Type WireType(Type type) => type.IsEnum ? Enum.GetUnderlyingType(type) : type;

    /// <summary>Creates an expression that calls a method of a packet.</summary>
    public static Expression CallPacket(
        Expression packet,
        string methodName,
        Type[] typeArguments,
        params Expression[] arguments
    )
    {
        var method = typeof(CPacket).GetMethod(
            methodName,
            BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic
        )!;
        if (typeArguments.Length > 0)
            method = method.MakeGenericMethod(typeArguments);

        return Call(packet, method, arguments);
    }

    public static Expression CreateWrite(Expression packet, Expression value)
    {
        var type = WireType(value.Type);
        if (SimpleTypes.TryGetValue(type, out var methods))
            return CallPacket(packet, methods.Writer, [], Convert(value, type));

        var elementType = FindElementType(type);
        return elementType != null
            ? CallPacket(packet, nameof(CPacket.WriteList), [elementType], value, Constant(For(elementType)))
            : CallPacket(packet, nameof(CPacket.WriteNested), [], value, Constant(RecordCodec.For(type)));
    }

    /// <summary>
    /// Creates an expression that reads a value into a variable or field. Its result is false if the record or the
    /// message has ended.
    /// </summary>
    public static Expression CreateRead(Expression packet, Expression target, Expression end) =>
        AndAlso(
            CallPacket(packet, nameof(CPacket.TryContinueBefore), [], end),
            CreateReadWithoutCheck(packet, target, end)
        );

    public abstract void Write(CPacket packet, object? value);

    public abstract bool Read(CPacket packet, ref object? value, int end);

    /// <summary>
    /// Creates an expression that calls the packet's method for the type of the target: a number or text, a list, or a
    /// nested record. Its result is false if the message has ended.
    /// </summary>
    private static Expression CreateReadWithoutCheck(Expression packet, Expression target, Expression end)
    {
        if (target.Type.IsEnum)
        {
            // An enumeration is read as an integer, and stored only if that succeeds.
            var number = Variable(WireType(target.Type));
            var read = CreateReadWithoutCheck(packet, number, end);
            var store = Block(Assign(target, Convert(number, target.Type)), Constant(true));
            return Block([number], AndAlso(read, store));
        }

        if (SimpleTypes.TryGetValue(target.Type, out var methods))
            return CallPacket(packet, methods.Reader, [], target);

        var elementType = FindElementType(target.Type);
        return elementType != null
            ? CallPacket(packet, nameof(CPacket.ReadList), [elementType], target, Constant(For(elementType)), end)
            : CallPacket(packet, nameof(CPacket.ReadNested), [], target, Constant(RecordCodec.For(target.Type)));
    }

    /// <summary>Returns the type of the elements if the type is a list, otherwise null.</summary>
    private static Type? FindElementType(Type type)
    {
        var isList = type.IsGenericType && type.GetGenericTypeDefinition() == typeof(List<>);
        return isList ? type.GenericTypeArguments[0] : null;
    }
}

/// <summary>Writes and reads values of type <typeparamref name="T"/>: elements of lists, and routing values.</summary>
internal sealed class ValueCodec<T> : ValueCodec
{
    public ValueCodec()
    {
        var packet = Parameter(typeof(CPacket));
        var value = Parameter(typeof(T));
        var target = Parameter(typeof(T).MakeByRefType());
        var end = Parameter(typeof(int));
        WriteValue = Lambda<Action<CPacket, T>>(CreateWrite(packet, value), packet, value).Compile();
        ReadValue = Lambda<Reader>(CreateRead(packet, target, end), packet, target, end).Compile();
        Create = Lambda<Func<T>>(CreateNewValue()).Compile();
    }

    public delegate bool Reader(CPacket packet, ref T value, int end);

    /// <summary>The name of the type. Messages contain it before the elements of a list.</summary>
    public byte[] Name { get; } = Encoding.UTF8.GetBytes(typeof(T).Name);

    /// <summary>True if a list of this type has the same bytes in memory as in a message.</summary>
    public bool IsPlainNumber { get; } = typeof(T).IsPrimitive;

    public Action<CPacket, T> WriteValue { get; }

    /// <summary>Reads a value. Returns false if the record or the message has ended.</summary>
    public Reader ReadValue { get; }

    /// <summary>Creates the value that is then filled from a message.</summary>
    public Func<T> Create { get; }

    public override void Write(CPacket packet, object? value) => WriteValue(packet, (T)value!);

    public override bool Read(CPacket packet, ref object? value, int end)
    {
        var typedValue = value is T given ? given : default!;
        if (!ReadValue(packet, ref typedValue, end))
            return false;

        value = typedValue;
        return true;
    }

    private static Expression CreateNewValue()
    {
        var constructor = typeof(T).GetConstructor([]);
        if (constructor != null)
            return New(constructor);

        return typeof(T) == typeof(string) ? Constant("") : Default(typeof(T));
    }
}
