using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace P6NetLib;

// Reads and writes records, lists and routing values. Where a method has a parameter nMaxOffset, it reads no further
// than this offset in the packet; 0 means that only the end of the message limits it.
public sealed partial class CPacket
{
    /// <summary>The reserve methods return this if the packet has not enough space or bytes left.</summary>
    internal const int NotReserved = -1;

    /// <summary>Writes all public fields of a record.</summary>
    public void Write<T>(T t)
        where T : class => RecordCodec<T>.Declared.ForActual(t).Write(this, t);

    /// <summary>
    /// Fills the fields of a record from the packet. If the message ends too early, the remaining fields keep their
    /// values.
    /// </summary>
    public T Read<T>(T t, int nMaxOffset = 0)
        where T : class
    {
        RecordCodec<T>.Declared.ForActual(t).Read(this, t, EndOf(nMaxOffset));
        return t;
    }

    /// <summary>Writes a value in the format of <paramref name="type"/>.</summary>
    public void WriteData(Type type, object? value) => ValueCodec.For(type).Write(this, value);

    /// <summary>Reads a value in the format of <paramref name="type"/>. Returns false if the message is too
    /// short.</summary>
    public bool ReadData(Type type, ref object? value, int nMaxOffset) =>
        ValueCodec.For(type).Read(this, ref value, EndOf(nMaxOffset));

    /// <summary>
    /// Writes a size that is not known yet. The first call, with offset 0, writes <paramref name="wValue"/> as a
    /// placeholder and returns its offset. The second call, with that offset, replaces the placeholder.
    /// </summary>
    public ushort SetEmtSize(ushort wOffset, ushort wValue)
    {
        if (wOffset != 0)
        {
            Poke(wOffset, wValue);
            return 0;
        }

        var placeholderOffset = (ushort)m_wOffset;
        WriteNumber(wValue);
        return placeholderOffset;
    }

    /// <summary>
    /// Adds a routing value, which tells the room server who gets the message. Write all routing values before the
    /// record.
    /// </summary>
    public void WritePreData(object value)
    {
        WriteByte((byte)Type.GetTypeCode(value.GetType()));
        WriteData(value.GetType(), value);
        m_buf[PreDataCountAt]++;
    }

    /// <summary>
    /// Reads the routing values, which follow the header. Returns null if there are none, or if the type of a value is
    /// not known.
    /// </summary>
    public List<object>? ReadPreData()
    {
        List<object>? values = null;
        var count = m_buf[PreDataCountAt];
        for (var i = 0; i < count; i++)
        {
            byte typeCode = 0;
            ReadByte(ref typeCode);
            var value = ValueCodec.DefaultOf((TypeCode)typeCode);
            if (value == null)
                return null;

            ReadData(value.GetType(), ref value, nMaxOffset: 0);
            values ??= [];
            values.Add(value!);
        }

        return values;
    }

    /// <summary>
    /// Moves the cursor past <paramref name="length"/> bytes that the caller then writes directly. Returns their
    /// offset, or <see cref="NotReserved"/> if the buffer would have to grow first.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal int ReserveForWrite(int length)
    {
        if (!CanWrite(length) || !IsValid())
            return NotReserved;

        var start = m_wOffset;
        m_wOffset += length;
        return start;
    }

    /// <summary>
    /// Moves the cursor past <paramref name="length"/> bytes that the caller then reads directly. Returns their offset,
    /// or <see cref="NotReserved"/> if the message or the record ends before them.
    /// </summary>
    /// <param name="length">Number of bytes.</param>
    /// <param name="end">The offset at which the record ends.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal int ReserveForRead(int length, int end)
    {
        if (!CanRead(length) || m_wOffset + length > end)
            return NotReserved;

        var start = m_wOffset;
        m_wOffset += length;
        return start;
    }

    /// <summary>
    /// Returns whether the record has more fields to read. If the last field was longer than the record, moves the
    /// cursor back to the end of the record.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal bool TryContinueBefore(int end)
    {
        if (m_wOffset < end)
            return true;

        m_wOffset = end;
        return false;
    }

    /// <summary>Writes a record that is a field of another record: first its size in bytes, then its fields.</summary>
    /// <param name="record">The record. Null is written as size 0.</param>
    /// <param name="declared">The codec of the field's type.</param>
    internal void WriteNested(object? record, RecordCodec declared)
    {
        var sizeOffset = SetEmtSize(0, 0);
        if (record == null || IsOverflowed)
            return;

        declared.ForActual(record).Write(this, record);
        var start = sizeOffset + sizeof(ushort);
        SetEmtSize(sizeOffset, (ushort)(m_wOffset - start));
    }

    /// <summary>
    /// Reads a record that is a field of another record. Fields that this version of the game does not know are
    /// skipped.
    /// </summary>
    internal bool ReadNested(object? record, RecordCodec declared)
    {
        ushort size = 0;
        if (record == null || !ReadUShort(ref size))
            return false;

        if (m_wOffset + size > ReadLimit)
            IsCutShort = true;

        // Size 0 stands for null, so the record keeps its values and doesn't count as incomplete.
        var end = Math.Min(m_wOffset + size, ReadLimit);
        if (size > 0)
            declared.ForActual(record).Read(this, record, end);

        m_wOffset = Math.Max(m_wOffset, end);
        return true;
    }

    /// <summary>Writes the name of the element type, the number of elements, and the elements.</summary>
    internal void WriteList<T>(List<T>? list, ValueCodec<T> elements)
    {
        if (list == null)
            return;

        WriteWithLength(elements.Name);
        WriteNumber(list.Count);

        // PERF: numbers are copied all at once.
        if (elements.IsPlainNumber && TryWriteNumbers(list))
            return;

        foreach (var element in CollectionsMarshal.AsSpan(list))
            elements.WriteValue(this, element);
    }

    /// <summary>
    /// Adds the elements from the packet to <paramref name="list"/>. Returns false if the packet contains another type
    /// or ends too early.
    /// </summary>
    internal bool ReadList<T>(List<T>? list, ValueCodec<T> elements, int end)
    {
        if (list == null)
            return false;

        var isExpectedType = ReadWithLength(out var name) && name.SequenceEqual(elements.Name);
        var count = 0;
        if (!isExpectedType || !ReadInt(ref count))
            return false;

        // PERF: numbers are copied all at once.
        if (elements.IsPlainNumber && TryReadNumbers(list, count, end))
            return true;

        for (var i = 0; i < count; i++)
        {
            var element = elements.Create();
            if (!elements.ReadValue(this, ref element, end))
                return false;

            list.Add(element);
        }

        return true;
    }

    private static int EndOf(int nMaxOffset) => nMaxOffset < 1 ? int.MaxValue : nMaxOffset;

    private static Span<byte> BytesOf<T>(Span<T> numbers) =>
        MemoryMarshal.CreateSpan(
            ref Unsafe.As<T, byte>(ref MemoryMarshal.GetReference(numbers)),
            numbers.Length * Unsafe.SizeOf<T>()
        );

    /// <summary>Copies a list of numbers into the packet, if the buffer is large enough for all of them.</summary>
    private bool TryWriteNumbers<T>(List<T> list)
    {
        // A longer list cannot fit, and its size in bytes could exceed the range of int.
        if (list.Count >= MaxSize)
            return false;

        var start = ReserveForWrite(list.Count * Unsafe.SizeOf<T>());
        if (start == NotReserved)
            return false;

        BytesOf(CollectionsMarshal.AsSpan(list)).CopyTo(m_buf.AsSpan(start));
        return true;
    }

    /// <summary>Copies numbers from the packet to the end of a list, if the packet contains all of them.</summary>
    private bool TryReadNumbers<T>(List<T> list, int count, int end)
    {
        if (count is <= 0 or >= MaxSize)
            return false;

        // The sender may have written any count. So the list grows only after the packet turns out to be long enough.
        var start = ReserveForRead(count * Unsafe.SizeOf<T>(), end);
        if (start == NotReserved)
            return false;

        CollectionsMarshal.SetCount(list, list.Count + count);
        var added = BytesOf(CollectionsMarshal.AsSpan(list)[^count..]);
        m_buf.AsSpan(start..m_wOffset).CopyTo(added);

        // In a packet, every byte except 0 means true. In memory, .NET expects exactly 1.
        if (typeof(T) == typeof(bool))
        {
            for (var i = 0; i < added.Length; i++)
                added[i] = Math.Min(added[i], (byte)1);
        }

        return true;
    }
}
