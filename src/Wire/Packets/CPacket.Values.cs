using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;

namespace P6NetLib;

// Reads and writes single values. If a value does not fit, the write method marks the packet as overflowed. If the
// message is too short, the read method returns false and leaves the value as it is. Numbers have the byte order of the
// memory, which is little-endian on every desktop system that .NET supports.
public sealed partial class CPacket
{
    public void WriteBool(bool value) => WriteNumber(value ? (byte)1 : (byte)0);

    public bool ReadBool(ref bool value)
    {
        byte stored = 0;
        if (!ReadNumber(ref stored))
            return false;

        value = stored != 0;
        return true;
    }

    public void WriteByte(byte value) => WriteNumber(value);

    public bool ReadByte(ref byte value) => ReadNumber(ref value);

    public void WriteSByte(sbyte value) => WriteNumber(value);

    public bool ReadSByte(ref sbyte value) => ReadNumber(ref value);

    public void WriteChar(char value) => WriteNumber(value);

    public bool ReadChar(ref char value) => ReadNumber(ref value);

    public void WriteShort(short value) => WriteNumber(value);

    public bool ReadShort(ref short value) => ReadNumber(ref value);

    public void WriteUShort(ushort value) => WriteNumber(value);

    public bool ReadUShort(ref ushort value) => ReadNumber(ref value);

    public void WriteInt(int value) => WriteNumber(value);

    public bool ReadInt(ref int value) => ReadNumber(ref value);

    public void WriteUint(uint value) => WriteNumber(value);

    public bool ReadUInt(ref uint value) => ReadNumber(ref value);

    public void WriteLong(long value) => WriteNumber(value);

    public bool ReadLong(ref long value) => ReadNumber(ref value);

    public void WriteULong(ulong value) => WriteNumber(value);

    public bool ReadULong(ref ulong value) => ReadNumber(ref value);

    public void WriteFloat(float value) => WriteNumber(value);

    public bool ReadFloat(ref float value) => ReadNumber(ref value);

    public void WriteDouble(double value) => WriteNumber(value);

    public bool ReadDouble(ref double value) => ReadNumber(ref value);

    /// <summary>Writes the length in bytes and the text as UTF-8. Null is written as the empty text.</summary>
    public void WriteString(string? value)
    {
        const int maxBytesPerChar = 3;

        // PERF: the exact length is only counted if the longest possible text might not fit.
        var maxLength = maxBytesPerChar * (value?.Length ?? 0);
        bool fitsInAnyCase = CanWrite(sizeof(ushort) + maxLength);
        var requiredLength = fitsInAnyCase ? maxLength : Encoding.UTF8.GetByteCount(value ?? "");
        if (!TryMakeRoom(sizeof(ushort) + requiredLength))
            return;

        var length = Encoding.UTF8.GetBytes(value, m_buf.AsSpan(m_wOffset + sizeof(ushort)));
        Poke(m_wOffset, (ushort)length);
        m_wOffset += sizeof(ushort) + length;
    }

    public bool ReadString(ref string value)
    {
        if (!ReadWithLength(out var bytes))
            return false;

        value = Encoding.UTF8.GetString(bytes);
        return true;
    }

    public void WriteBytes(byte[]? value) => WriteWithLength(value);

    public bool ReadBytes(ref byte[] value)
    {
        if (!ReadWithLength(out var bytes))
            return false;

        value = bytes.ToArray();
        return true;
    }

    /// <summary>Writes a duration as a number of milliseconds.</summary>
    public void WriteTimeSpan(TimeSpan value) => WriteNumber(value.TotalMilliseconds);

    /// <summary>
    /// Reads a duration and rounds it to whole milliseconds. Fails if it exceeds the range of TimeSpan.
    /// </summary>
    public bool ReadTimeSpan(ref TimeSpan value)
    {
        const long maxMilliseconds = long.MaxValue / TimeSpan.TicksPerMillisecond;

        double milliseconds = 0;
        var isValid = ReadNumber(ref milliseconds) && Math.Abs(milliseconds) <= maxMilliseconds;
        if (isValid)
            value = TimeSpan.FromMilliseconds((long)Math.Round(milliseconds));

        return isValid;
    }

    public void WriteDateTime(DateTime value) => WriteNumber(value.ToBinary());

    /// <summary>Reads a date in the format of <see cref="DateTime.ToBinary"/>. Fails if no such date exists.</summary>
    public bool ReadDateTime(ref DateTime value)
    {
        // The two highest bits contain the kind of the date: UTC, local or unspecified.
        const long ticksMask = long.MaxValue >> 1;

        long stored = 0;
        var isValid = ReadNumber(ref stored) && (stored & ticksMask) <= DateTime.MaxValue.Ticks;
        if (isValid)
            value = DateTime.FromBinary(stored);

        return isValid;
    }

    /// <summary>
    /// Writes a complete message into this one. Without a valid message, this packet counts as overflowed.
    /// </summary>
    public void WriteCPacket(CPacket? value)
    {
        var isComplete = value is { IsOverflowed: false } && value.Bytes.Length >= m_wHeaderSize;
        if (!isComplete)
            IsOverflowed = true;
        else if (TryMakeRoom(value!.Bytes.Length))
            Append(value.Bytes);
    }

    public bool ReadCPacket(ref CPacket value)
    {
        var length = CanRead(sizeof(ushort)) ? Peek<ushort>(m_wOffset) : 0;
        if (length < m_wHeaderSize || !CanRead(length))
            return false;

        value.Retrieve(this);
        return true;
    }

    /// <summary>Returns the number at an offset. The cursor does not move.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal T Peek<T>(int at)
        where T : unmanaged => MemoryMarshal.Read<T>(new ReadOnlySpan<byte>(m_buf, at, Unsafe.SizeOf<T>()));

    /// <summary>Replaces the number at an offset. The cursor does not move.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void Poke<T>(int at, T value)
        where T : unmanaged => MemoryMarshal.Write(new Span<byte>(m_buf, at, Unsafe.SizeOf<T>()), in value);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private void WriteNumber<T>(T value)
        where T : unmanaged
    {
        if (!TryMakeRoom(Unsafe.SizeOf<T>()))
            return;

        Poke(m_wOffset, value);
        m_wOffset += Unsafe.SizeOf<T>();
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool ReadNumber<T>(ref T value)
        where T : unmanaged
    {
        if (!CanRead(Unsafe.SizeOf<T>()))
            return false;

        value = Peek<T>(m_wOffset);
        m_wOffset += Unsafe.SizeOf<T>();
        return true;
    }

    /// <summary>
    /// Grows the buffer if the next <paramref name="length"/> bytes do not fit into it. If the message would become too
    /// long, marks the packet as overflowed and returns false.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool TryMakeRoom(int length)
    {
        if (CheckPacketSize(length))
            return true;

        IsOverflowed = true;
        return false;
    }

    private void Append(ReadOnlySpan<byte> bytes)
    {
        bytes.CopyTo(m_buf.AsSpan(m_wOffset));
        m_wOffset += bytes.Length;
    }

    /// <summary>Writes the number of bytes and then the bytes.</summary>
    private void WriteWithLength(ReadOnlySpan<byte> bytes)
    {
        if (!TryMakeRoom(sizeof(ushort) + bytes.Length))
            return;

        Poke(m_wOffset, (ushort)bytes.Length);
        m_wOffset += sizeof(ushort);
        Append(bytes);
    }

    /// <summary>
    /// Reads bytes that <see cref="WriteWithLength"/> has written. The result is a part of the buffer, so use it before
    /// the buffer changes.
    /// </summary>
    private bool ReadWithLength(out ReadOnlySpan<byte> bytes)
    {
        bytes = default;
        ushort length = 0;
        if (!ReadNumber(ref length) || !CanRead(length))
            return false;

        bytes = m_buf.AsSpan(m_wOffset, length);
        m_wOffset += length;
        return true;
    }
}
