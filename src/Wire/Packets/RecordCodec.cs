using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.CompilerServices;
using static System.Linq.Expressions.Expression;

namespace P6NetLib;

/// <summary>
/// Writes and reads the records of one class. The code for this is compiled from the fields of the class when it is
/// first needed.
/// </summary>
internal sealed class RecordCodec
{
    private static readonly ConcurrentDictionary<Type, RecordCodec> Codecs = new();

    private readonly Type type;
    private Action<CPacket, object>? writer;
    private Func<CPacket, object, int, bool>? reader;

    private RecordCodec(Type type) => this.type = type;

    public static RecordCodec For(Type type) => Codecs.GetOrAdd(type, Create);

    /// <summary>
    /// Returns the codec for the class of <paramref name="record"/>, which can be derived from the class of this codec.
    /// </summary>
    public RecordCodec ForActual(object record) => record.GetType() == type ? this : For(record.GetType());

    public void Write(CPacket packet, object record)
    {
        writer ??= CompileWriter();
        writer(packet, record);
    }

    /// <summary>Fills the fields of a record. Marks the packet as cut short if it ends before the last field.</summary>
    /// <param name="packet">The packet, with its cursor at the first field.</param>
    /// <param name="end">The offset at which the record ends.</param>
    public void Read(CPacket packet, object record, int end)
    {
        reader ??= CompileReader();
        if (reader(packet, record, end))
            return;

        // An older version of the game sends nested records without the newest fields. That is no error: the record
        // then ends exactly between two fields.
        var endsBetweenFields = end != 0 && packet.Offset == end;
        if (!endsBetweenFields)
            packet.IsCutShort = true;
    }

    /// <summary>Compiles the code now, so that the first message of this kind causes no delay.</summary>
    public void Prepare()
    {
        writer ??= CompileWriter();
        reader ??= CompileReader();
    }

    private static RecordCodec Create(Type type) =>
        type.IsClass ? new RecordCodec(type) : throw new NotSupportedException($"{type} has no wire encoding.");

    /// <summary>Returns the type of the number that a message contains for a field. A bool is sent as a byte.</summary>
    private static Type StoredType(Type type) => type == typeof(bool) ? typeof(byte) : ValueCodec.WireType(type);

    /// <summary>Returns the size of a number field in bytes, or 0 if the size of the field can vary.</summary>
    private static int FixedSize(FieldInfo field)
    {
        var storedType = StoredType(field.FieldType);
        return storedType.IsPrimitive ? RuntimeHelpers.SizeOf(storedType.TypeHandle) : 0;
    }

    /// <summary>Creates an expression that writes a number at an offset of the packet.</summary>
    private static Expression CreateWriteAt(Expression packet, Expression value, Expression offset)
    {
        Expression stored =
            value.Type == typeof(bool)
                ? Condition(value, Constant((byte)1), Constant((byte)0))
                : Convert(value, StoredType(value.Type));
        return ValueCodec.CallPacket(packet, nameof(CPacket.Poke), [stored.Type], offset, stored);
    }

    /// <summary>Creates an expression that reads a field from the number at an offset of the packet.</summary>
    private static Expression CreateReadAt(Expression packet, Expression field, Expression offset)
    {
        var stored = ValueCodec.CallPacket(packet, nameof(CPacket.Peek), [StoredType(field.Type)], offset);
        Expression value =
            field.Type == typeof(bool) ? NotEqual(stored, Constant((byte)0)) : Convert(stored, field.Type);
        return Assign(field, value);
    }

    /// <summary>
    /// Creates an expression that copies a group of number fields at fixed offsets. If the packet has not enough space
    /// or bytes for the whole group, the fields are copied one by one instead.
    /// </summary>
    /// <param name="fields">Fields that follow each other in the message.</param>
    /// <param name="reserve">Creates the call that reserves a number of bytes and returns their offset.</param>
    /// <param name="copyAt">Creates the expression that copies one field at an offset.</param>
    /// <param name="copyOneByOne">Copies the fields and checks the packet for each of them.</param>
    // PERF: this way, neighbouring numbers need only one check of the packet's size.
    private static Expression CreateGroupCopy(
        List<FieldInfo> fields,
        Func<Expression, Expression> reserve,
        Func<FieldInfo, Expression, Expression> copyAt,
        Expression copyOneByOne
    )
    {
        var size = fields.Sum(FixedSize);
        if (size == 0)
            return copyOneByOne;

        var start = Variable(typeof(int));
        List<Expression> copies = [];
        var offset = 0;
        foreach (var field in fields)
        {
            copies.Add(copyAt(field, Add(start, Constant(offset))));
            offset += FixedSize(field);
        }

        copies.Add(Constant(true));
        var isReserved = NotEqual(Assign(start, reserve(Constant(size))), Constant(CPacket.NotReserved));
        return Block([start], Condition(isReserved, Block(copyOneByOne.Type, copies), copyOneByOne));
    }

    /// <summary>
    /// Returns the fields in the order of the message. Neighbouring number fields form a group, and every other field
    /// has a group of its own.
    /// </summary>
    private List<List<FieldInfo>> GroupFields()
    {
        List<List<FieldInfo>> groups = [];
        foreach (var field in SortedReflection.Get(type))
        {
            var belongsToLastGroup = groups.Count > 0 && FixedSize(field) > 0 && FixedSize(groups[^1][0]) > 0;
            if (!belongsToLastGroup)
                groups.Add([]);

            groups[^1].Add(field);
        }

        return groups;
    }

    /// <summary>
    /// Compiles a method that writes all fields of a record to a packet. For a class with the fields "int Id, byte
    /// Kind, string Name", the compiled method does the same as this code:
    /// <code>
    /// int start = packet.ReserveForWrite(5);
    /// if (start != NotReserved) { packet.Poke(start, record.Id); packet.Poke(start + 4, record.Kind); }
    /// else { packet.Write(record.Id); packet.Write(record.Kind); }
    /// packet.Write(record.Name);
    /// </code>
    /// </summary>
    private Action<CPacket, object> CompileWriter()
    {
        var packet = Parameter(typeof(CPacket));
        var untypedRecord = Parameter(typeof(object));
        var record = Variable(type);

        List<Expression> steps = [Assign(record, Convert(untypedRecord, type))];
        foreach (var fields in GroupFields())
        {
            var writeOneByOne = fields.Select(field => ValueCodec.CreateWrite(packet, Field(record, field)));
            steps.Add(
                CreateGroupCopy(
                    fields,
                    size => ValueCodec.CallPacket(packet, nameof(CPacket.ReserveForWrite), [], size),
                    (field, offset) => CreateWriteAt(packet, Field(record, field), offset),
                    Block(writeOneByOne)
                )
            );
        }

        return Lambda<Action<CPacket, object>>(Block([record], steps), packet, untypedRecord).Compile();
    }

    /// <summary>
    /// Compiles a method that fills a record from a packet. The method stops at the first field that it cannot read,
    /// and then returns false. For a class with the fields "int Id, string Name", it does the same as this code:
    /// <code>
    /// return packet.TryRead(out record.Id, end) &amp;&amp; packet.TryRead(out record.Name, end);
    /// </code>
    /// Neighbouring numbers are read as a group, as in <see cref="CompileWriter"/>.
    /// </summary>
    private Func<CPacket, object, int, bool> CompileReader()
    {
        var packet = Parameter(typeof(CPacket));
        var untypedRecord = Parameter(typeof(object));
        var end = Parameter(typeof(int));
        var record = Variable(type);

        Expression readAll = Constant(true);
        foreach (var fields in GroupFields())
        {
            var readOneByOne = fields
                .Select(field => ValueCodec.CreateRead(packet, Field(record, field), end))
                .Aggregate(AndAlso);
            var readGroup = CreateGroupCopy(
                fields,
                size => ValueCodec.CallPacket(packet, nameof(CPacket.ReserveForRead), [], size, end),
                (field, offset) => CreateReadAt(packet, Field(record, field), offset),
                readOneByOne
            );
            readAll = AndAlso(readAll, readGroup);
        }

        var body = Block([record], Assign(record, Convert(untypedRecord, type)), readAll);
        return Lambda<Func<CPacket, object, int, bool>>(body, packet, untypedRecord, end).Compile();
    }
}

/// <summary>Keeps the codec of a class that is known at compile time, so that no look-up is needed.</summary>
internal static class RecordCodec<T>
{
    public static readonly RecordCodec Declared = RecordCodec.For(typeof(T));
}
