using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace P6NetLib;

// Records, lists and pre-data. A maximum offset of 0 sets no bound.
public sealed partial class CPacket
{
    public void Write<T>(T t)
        where T : class => RecordCodec<T>.Declared.ForActual(t).Write(this, t);

    /// <summary>
    /// Fills a record up to the first field that cannot be read; that field and the later ones stay as they were.
    /// </summary>
    public T Read<T>(T t, int nMaxOffset = 0)
        where T : class
    {
        RecordCodec<T>.Declared.ForActual(t).Read(this, t, nMaxOffset < 1 ? int.MaxValue : nMaxOffset);
        return t;
    }

    public void WriteData(Type type, object? value) => ValueCodec.For(type).Write(this, value);

    public bool ReadData(Type type, ref object? value, int nMaxOffset) =>
        ValueCodec.For(type).Read(this, ref value, nMaxOffset < 1 ? int.MaxValue : nMaxOffset);

    /// <summary>
    /// With offset 0, writes a size at the cursor and gives its place; with that place, fills the size in.
    /// </summary>
    public ushort SetEmtSize(ushort wOffset, ushort wValue)
    {
        if (wOffset != 0)
        {
            Poke(wOffset, wValue);
            return 0;
        }

        var place = (ushort)m_wOffset;
        Put(wValue);
        return place;
    }

    /// <summary>Adds a routing value. All of them come before the record's first field.</summary>
    public void WritePreData(object value)
    {
        WriteByte((byte)Type.GetTypeCode(value.GetType()));
        WriteData(value.GetType(), value);
        m_buf[PreDataCountAt]++;
    }

    /// <summary>The routing values behind the header; null when there are none or one has no known type.</summary>
    public List<object>? ReadPreData()
    {
        List<object>? items = null;
        for (var left = m_buf[PreDataCountAt]; left > 0; left--)
        {
            byte code = 0;
            Take(ref code);
            if (ValueCodec.DefaultOf((TypeCode)code) is not { } fallback)
                return null;

            var item = (object?)fallback;
            ReadData(fallback.GetType(), ref item, 0);
            (items ??= []).Add(item!);
        }

        return items;
    }

    /// <summary>Moves past a run of fixed-size fields that fits without growing and gives its place, else -1.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal int ClaimToWrite(int length) => CanWrite(length) && IsValid() ? (m_wOffset += length) - length : -1;

    /// <summary>
    /// Moves past a run of fixed-size fields that lies wholly inside message and bound and gives its place, else -1.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal int ClaimToRead(int length, int bound) =>
        CanRead(length) && m_wOffset + length <= bound ? (m_wOffset += length) - length : -1;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal bool IsBefore(int bound)
    {
        if (m_wOffset < bound)
            return true;

        m_wOffset = bound;
        return false;
    }

    internal void WriteNested(object? record, RecordCodec declared)
    {
        var place = SetEmtSize(0, 0);
        if (record != null && !IsOverflowed)
        {
            declared.ForActual(record).Write(this, record);
            SetEmtSize(place, (ushort)(m_wOffset - place - 2));
        }
    }

    internal bool ReadNested(object? record, RecordCodec declared)
    {
        ushort size = 0;
        if (record == null || !Take(ref size))
            return false;

        IsCutShort |= m_wOffset + size > ReadLimit;
        var end = Math.Min(m_wOffset + size, ReadLimit);

        // The size 0 stands for a record that is absent, which is not one cut short.
        if (size > 0)
            declared.ForActual(record).Read(this, record, end);
        m_wOffset = Math.Max(m_wOffset, end);
        return true;
    }

    internal void WriteList<T>(List<T>? list, ValueCodec<T> elements)
    {
        if (list == null)
            return;

        PutCounted(elements.Name);
        Put(list.Count);
        if (
            elements.IsPlainNumber
            && list.Count < MaxSize
            && ClaimToWrite(list.Count * Unsafe.SizeOf<T>()) is >= 0 and var place
        )
        {
            MemoryOf(CollectionsMarshal.AsSpan(list)).CopyTo(m_buf.AsSpan(place));
            return;
        }

        foreach (var element in CollectionsMarshal.AsSpan(list))
            elements.WriteValue(this, element);
    }

    internal bool ReadList<T>(List<T>? list, ValueCodec<T> elements, int bound)
    {
        var count = 0;
        if (list == null || !TakeCounted(out var name) || !name.SequenceEqual(elements.Name) || !Take(ref count))
            return false;

        // The count comes from outside, so it decides nothing about memory before the bytes for it are known to be
        // there.
        if (
            elements.IsPlainNumber
            && count is > 0 and < MaxSize
            && ClaimToRead(count * Unsafe.SizeOf<T>(), bound) is >= 0 and var place
        )
        {
            CollectionsMarshal.SetCount(list, list.Count + count);
            var added = MemoryOf(CollectionsMarshal.AsSpan(list)[^count..]);
            m_buf.AsSpan(place..m_wOffset).CopyTo(added);

            // Any byte but 0 means true on the wire, while in memory only 1 is a sound true.
            for (var i = 0; typeof(T) == typeof(bool) && i < added.Length; i++)
                added[i] = Math.Min(added[i], (byte)1);

            return true;
        }

        for (; count > 0; count--)
        {
            var element = elements.Create();
            if (!elements.ReadValue(this, ref element, bound))
                return false;

            list.Add(element);
        }

        return true;
    }

    private static Span<byte> MemoryOf<T>(Span<T> numbers) =>
        MemoryMarshal.CreateSpan(
            ref Unsafe.As<T, byte>(ref MemoryMarshal.GetReference(numbers)),
            numbers.Length * Unsafe.SizeOf<T>()
        );
}
