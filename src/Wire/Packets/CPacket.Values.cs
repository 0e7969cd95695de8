using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;

namespace P6NetLib;

// Single values. A write without room marks the packet as overflowed; a read without enough bytes fails and changes
// nothing. Numbers are copied as they lie in memory, which is little-endian on every desktop that .NET runs on.
public sealed partial class CPacket
{
    public void WriteBool(bool value) => Put(value ? (byte)1 : (byte)0);

    public bool ReadBool(ref bool value)
    {
        byte stored = 0;
        var read = Take(ref stored);
        value = read ? stored != 0 : value;
        return read;
    }

    public void WriteByte(byte value) => Put(value);

    public bool ReadByte(ref byte value) => Take(ref value);

    public void WriteSByte(sbyte value) => Put(value);

    public bool ReadSByte(ref sbyte value) => Take(ref value);

    public void WriteChar(char value) => Put(value);

    public bool ReadChar(ref char value) => Take(ref value);

    public void WriteShort(short value) => Put(value);

    public bool ReadShort(ref short value) => Take(ref value);

    public void WriteUShort(ushort value) => Put(value);

    public bool ReadUShort(ref ushort value) => Take(ref value);

    public void WriteInt(int value) => Put(value);

    public bool ReadInt(ref int value) => Take(ref value);

    public void WriteUint(uint value) => Put(value);

    public bool ReadUInt(ref uint value) => Take(ref value);

    public void WriteLong(long value) => Put(value);

    public bool ReadLong(ref long value) => Take(ref value);

    public void WriteULong(ulong value) => Put(value);

    public bool ReadULong(ref ulong value) => Take(ref value);

    public void WriteFloat(float value) => Put(value);

    public bool ReadFloat(ref float value) => Take(ref value);

    public void WriteDouble(double value) => Put(value);

    public bool ReadDouble(ref double value) => Take(ref value);

    public void WriteString(string? value)
    {
        // PERF: while even the longest spelling fits, the text is encoded in one pass, without counting first.
        var fits = CanWrite(2 + (3 * (value?.Length ?? 0))) && IsValid();
        if (fits || HasRoom(2 + Encoding.UTF8.GetByteCount(value ?? "")))
        {
            var length = Encoding.UTF8.GetBytes(value, m_buf.AsSpan(m_wOffset + 2));
            Poke(m_wOffset, (ushort)length);
            m_wOffset += 2 + length;
        }
    }

    public bool ReadString(ref string value)
    {
        var read = TakeCounted(out var bytes);
        value = read ? Encoding.UTF8.GetString(bytes) : value;
        return read;
    }

    public void WriteBytes(byte[]? value) => PutCounted(value);

    public bool ReadBytes(ref byte[] value)
    {
        var read = TakeCounted(out var bytes);
        value = read ? bytes.ToArray() : value;
        return read;
    }

    public void WriteTimeSpan(TimeSpan value) => Put(value.TotalMilliseconds);

    /// <summary>Rounds to whole milliseconds, ties to even; a number that is no duration fails.</summary>
    public bool ReadTimeSpan(ref TimeSpan value)
    {
        double milliseconds = 0;
        var read = Take(ref milliseconds) && Math.Abs(milliseconds) <= long.MaxValue / TimeSpan.TicksPerMillisecond;
        value = read ? TimeSpan.FromMilliseconds((long)Math.Round(milliseconds)) : value;
        return read;
    }

    public void WriteDateTime(DateTime value) => Put(value.ToBinary());

    public bool ReadDateTime(ref DateTime value)
    {
        long stored = 0;
        var read = Take(ref stored) && (stored & (long.MaxValue >> 1)) <= DateTime.MaxValue.Ticks;
        value = read ? DateTime.FromBinary(stored) : value;
        return read;
    }

    public void WriteCPacket(CPacket? value)
    {
        if (value is not { IsOverflowed: false, Bytes.Length: >= m_wHeaderSize })
            IsOverflowed = true;
        else if (HasRoom(value.Bytes.Length))
            Append(value.Bytes);
    }

    public bool ReadCPacket(ref CPacket value)
    {
        var length = CanRead(2) ? Peek<ushort>(m_wOffset) : 0;
        if (length < m_wHeaderSize || !CanRead(length))
            return false;

        value.Retrieve(this);
        return true;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal T Peek<T>(int at)
        where T : unmanaged => MemoryMarshal.Read<T>(new ReadOnlySpan<byte>(m_buf, at, Unsafe.SizeOf<T>()));

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    internal void Poke<T>(int at, T value)
        where T : unmanaged => MemoryMarshal.Write(new Span<byte>(m_buf, at, Unsafe.SizeOf<T>()), in value);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private void Put<T>(T value)
        where T : unmanaged
    {
        if (HasRoom(Unsafe.SizeOf<T>()))
        {
            Poke(m_wOffset, value);
            m_wOffset += Unsafe.SizeOf<T>();
        }
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool Take<T>(ref T value)
        where T : unmanaged
    {
        if (!CanRead(Unsafe.SizeOf<T>()))
            return false;

        value = Peek<T>(m_wOffset);
        m_wOffset += Unsafe.SizeOf<T>();
        return true;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private bool HasRoom(int length)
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

    private void PutCounted(ReadOnlySpan<byte> bytes)
    {
        if (HasRoom(2 + bytes.Length))
        {
            Poke(m_wOffset, (ushort)bytes.Length);
            m_wOffset += 2;
            Append(bytes);
        }
    }

    private bool TakeCounted(out ReadOnlySpan<byte> bytes)
    {
        ushort length = 0;
        var read = Take(ref length) && CanRead(length);
        bytes = read ? m_buf.AsSpan(m_wOffset, length) : default;
        m_wOffset += bytes.Length;
        return read;
    }
}
