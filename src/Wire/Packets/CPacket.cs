using System.Buffers.Binary;

namespace P6NetLib;

/// <summary>
/// The one buffer of the message library: a message being built or read, a session's receive stream, or a local event.
/// The header holds the length (0), the check value (2), the sub id (10), the pre-data count (12) and the message id
/// (14), all little-endian.
/// </summary>
public sealed partial class CPacket
{
    public const int m_wHeaderSize = 16;
    public const int MaxSize = 20480;
    public const int GrowthStep = 512;

    public const int MessageComplete = 0;
    public const int MessageIncomplete = 1;
    public const int MessageInvalid = 2;

    private const int SubIdAt = 10;
    private const int PreDataCountAt = 12;
    private const int IdAt = 14;

    private readonly CSession? m_session;
    private int m_wOffset = m_wHeaderSize;
    private byte[] m_buf = new byte[GrowthStep];
    private int m_nReadBytes;

    public CPacket() { }

    /// <summary>A message to be built.</summary>
    public CPacket(short wID)
    {
        SetID(wID);
        SetSize();
    }

    /// <summary>A message to be cut out of a session's stream.</summary>
    public CPacket(CSession? s) => m_session = s;

    /// <summary>A local event of a session.</summary>
    public CPacket(short wID, CSession? s)
    {
        SetID(wID);
        m_session = s;
    }

    /// <summary>Whether the session flips its scrambling after this packet; no packet asks for that.</summary>
    public bool TogleEncrypt => false;

    /// <summary>A value did not fit, so everything behind it would be misread. Such a packet is never sent.</summary>
    public bool IsOverflowed { get; private set; }

    /// <summary>A record that was read from it ended before its last field.</summary>
    public bool IsCutShort { get; internal set; }

    /// <summary>
    /// The host of the session that the packet came on; a new one that serves no client when the session has lost its
    /// own.
    /// </summary>
    public CSessionHost SHost => m_session?.Host ?? new CSessionHost(m_session);

    public CSession? Session => m_session;

    /// <summary>Header and body, up to the stored length.</summary>
    public Span<byte> Bytes => m_buf.AsSpan(0, Math.Min(GetSize(), m_buf.Length));

    public int Offset => m_wOffset;

    public void SetID(short wID) => BinaryPrimitives.WriteInt16LittleEndian(m_buf.AsSpan(IdAt), wID);

    public short GetID() => BinaryPrimitives.ReadInt16LittleEndian(m_buf.AsSpan(IdAt));

    public void SetSubData(short sID) => BinaryPrimitives.WriteInt16LittleEndian(m_buf.AsSpan(SubIdAt), sID);

    public short GetSubData() => BinaryPrimitives.ReadInt16LittleEndian(m_buf.AsSpan(SubIdAt));

    public void SetSize(ushort wLength) => Poke(0, wLength);

    public ushort GetSize() => Peek<ushort>(0);

    /// <summary>Stretches the stored length to the cursor; never shrinks it.</summary>
    public void SetSize()
    {
        if (m_wOffset > GetSize())
            SetSize((ushort)m_wOffset);
    }

    public bool IsValid() => GetSize() <= MaxSize;

    public byte[] GetBuffer() => m_buf;

    public int GetBufferSize() => m_buf.Length;

    public int GetReadBytes() => m_nReadBytes;

    public bool ExpandIoBuffer(int nNewSize)
    {
        if (nNewSize > MaxSize)
            return false;

        Array.Resize(ref m_buf, Math.Min(MaxSize, Math.Max(nNewSize, m_buf.Length + GrowthStep)));
        return true;
    }

    public bool CanWrite(int wLength) => m_wOffset + wLength < m_buf.Length;

    /// <summary>Makes room for a write at the cursor.</summary>
    public bool CheckPacketSize(int wLength) =>
        IsValid() && (CanWrite(wLength) || ExpandIoBuffer(m_buf.Length + wLength));

    public bool CanRead(int wLength) => m_wOffset + wLength <= ReadLimit;

    public void IncOffset(ushort wLength) => m_wOffset = Math.Min(m_wOffset + wLength, m_buf.Length);

    public void Rewind(ushort offset) => m_wOffset = Math.Min(offset, m_buf.Length);

    /// <summary>Drops the body; id, sub id and pre-data count stay.</summary>
    public void Clear()
    {
        m_wOffset = m_wHeaderSize;
        m_nReadBytes = 0;
        IsOverflowed = false;
        SetSize(m_wHeaderSize);
    }

    public void Copy(CPacket packet)
    {
        if (CanHold(packet.GetSize()))
        {
            var message = packet.Bytes;
            Clear();
            message.CopyTo(m_buf);
            IsOverflowed = packet.IsOverflowed;
        }
    }

    /// <summary>Counts bytes that have arrived at the end of the receive stream.</summary>
    public bool SetReadBytes(int nReadBytes)
    {
        if (m_nReadBytes + (long)nReadBytes > m_buf.Length)
            return false;

        m_nReadBytes += nReadBytes;
        return true;
    }

    /// <summary>Judges the message at the cursor of the receive stream, as soon as its header is in.</summary>
    public int CheckMessage()
    {
        var waiting = m_nReadBytes - m_wOffset;
        if (waiting < m_wHeaderSize)
            return MessageIncomplete;

        var length = Peek<ushort>(m_wOffset);
        return length is < m_wHeaderSize or > MaxSize ? MessageInvalid
            : waiting < length ? MessageIncomplete
            : MessageComplete;
    }

    /// <summary>Cuts the message at the cursor of <paramref name="packet"/> out into this one.</summary>
    public void Retrieve(CPacket packet)
    {
        var length = packet.Peek<ushort>(packet.m_wOffset);
        CanHold(length);
        packet.m_buf.AsSpan(packet.m_wOffset, length).CopyTo(m_buf);
        packet.m_wOffset += length;
    }

    /// <summary>Makes room at the end of the receive stream; bytes are moved only when it is nearly full.</summary>
    public void Flush()
    {
        if (m_wOffset == m_nReadBytes || m_nReadBytes + GrowthStep >= MaxSize)
        {
            m_buf.AsSpan(m_wOffset..m_nReadBytes).CopyTo(m_buf);
            m_nReadBytes -= m_wOffset;
            m_wOffset = 0;
        }
    }

    private int ReadLimit => Math.Min(GetSize(), m_buf.Length);

    private bool CanHold(int length) => m_buf.Length >= length || ExpandIoBuffer(length);
}
