using System.Collections.Concurrent;
using System.Linq.Expressions;
using System.Reflection;
using System.Runtime.CompilerServices;
using static System.Linq.Expressions.Expression;

namespace P6NetLib;

/// <summary>Writer and reader of one record class, compiled from its field list on first use.</summary>
internal sealed class RecordCodec
{
    private static readonly ConcurrentDictionary<Type, RecordCodec> Codecs = new();

    private readonly Type type;
    private Action<CPacket, object>? writer;
    private Func<CPacket, object, int, bool>? reader;

    private RecordCodec(Type type) => this.type = type;

    public static RecordCodec For(Type type) =>
        Codecs.GetOrAdd(type, static type =>
            type.IsClass ? new RecordCodec(type) : throw new NotSupportedException($"{type} has no wire encoding.")
        );

    /// <summary>A field may hold a record of a derived class; its fields are the ones that count.</summary>
    public RecordCodec ForActual(object record) => record.GetType() == type ? this : For(record.GetType());

    public void Write(CPacket packet, object record) => (writer ??= CompileWriter())(packet, record);

    public void Read(CPacket packet, object record, int bound)
    {
        // A record inside another may end before its last fields: that is how an older peer sends it.
        if (!(reader ??= CompileReader())(packet, record, bound) && (bound == 0 || packet.Offset != bound))
            packet.IsCutShort = true;
    }

    public void Prepare()
    {
        writer ??= CompileWriter();
        reader ??= CompileReader();
    }

    private static Type StoredType(Type type) => type == typeof(bool) ? typeof(byte) : ValueCodec.WireType(type);

    private static int FixedSize(FieldInfo field) =>
        StoredType(field.FieldType) is { IsPrimitive: true } stored ? RuntimeHelpers.SizeOf(stored.TypeHandle) : 0;

    private static Expression Poking(Expression packet, Expression value, Expression at)
    {
        Expression stored =
            value.Type == typeof(bool)
                ? Condition(value, Constant((byte)1), Constant((byte)0))
                : Convert(value, StoredType(value.Type));
        return ValueCodec.Invoke(packet, nameof(CPacket.Poke), [stored.Type], at, stored);
    }

    private static Expression Peeking(Expression packet, Expression place, Expression at)
    {
        var stored = ValueCodec.Invoke(packet, nameof(CPacket.Peek), [StoredType(place.Type)], at);
        return Assign(
            place,
            place.Type == typeof(bool) ? NotEqual(stored, Constant((byte)0)) : Convert(stored, place.Type)
        );
    }

    // PERF: neighbouring numbers share one check for room. Only near a limit do they go one by one, as the format
    // defines it.
    private static Expression WithShortcut(
        List<FieldInfo> run,
        Func<Expression, Expression> claim,
        Func<FieldInfo, Expression, Expression> copy,
        Expression oneByOne
    )
    {
        var size = run.Sum(FixedSize);
        if (size == 0)
            return oneByOne;

        var start = Variable(typeof(int));
        var copies = run.Select((field, index) => copy(field, Add(start, Constant(run.Take(index).Sum(FixedSize)))));
        var claimed = GreaterThanOrEqual(Assign(start, claim(Constant(size))), Constant(0));
        return Block([start], Condition(claimed, Block(oneByOne.Type, copies.Append(Constant(true))), oneByOne));
    }

    /// <summary>The fields in wire order: numbers grouped with their neighbours, everything else alone.</summary>
    private List<List<FieldInfo>> Runs()
    {
        List<List<FieldInfo>> runs = [];
        foreach (var field in SortedReflection.Get(type))
        {
            if (runs.Count == 0 || FixedSize(field) == 0 || FixedSize(runs[^1][0]) == 0)
                runs.Add([]);

            runs[^1].Add(field);
        }

        return runs;
    }

    private Action<CPacket, object> CompileWriter()
    {
        var packet = Parameter(typeof(CPacket));
        var given = Parameter(typeof(object));
        var record = Variable(type);
        var steps = Runs()
            .Select(run =>
                WithShortcut(
                    run,
                    size => ValueCodec.Invoke(packet, nameof(CPacket.ClaimToWrite), [], size),
                    (field, at) => Poking(packet, Field(record, field), at),
                    Block(run.Select(field => ValueCodec.Writing(packet, Field(record, field))))
                )
            );
        var body = Block([record], steps.Prepend(Assign(record, Convert(given, type))));
        return Lambda<Action<CPacket, object>>(body, packet, given).Compile();
    }

    private Func<CPacket, object, int, bool> CompileReader()
    {
        var packet = Parameter(typeof(CPacket));
        var given = Parameter(typeof(object));
        var bound = Parameter(typeof(int));
        var record = Variable(type);
        var steps = Runs()
            .Select(run =>
                WithShortcut(
                    run,
                    size => ValueCodec.Invoke(packet, nameof(CPacket.ClaimToRead), [], size, bound),
                    (field, at) => Peeking(packet, Field(record, field), at),
                    run.Select(field => ValueCodec.Reading(packet, Field(record, field), bound)).Aggregate(AndAlso)
                )
            );
        var body = Block(
            [record],
            Assign(record, Convert(given, type)),
            steps.Aggregate((Expression)Constant(true), AndAlso)
        );
        return Lambda<Func<CPacket, object, int, bool>>(body, packet, given, bound).Compile();
    }
}

/// <summary>Spares the look-up where the class is known at compile time.</summary>
internal static class RecordCodec<T>
{
    public static readonly RecordCodec Declared = RecordCodec.For(typeof(T));
}
