using System.Buffers.Binary;

namespace P6NetLib;

/// <summary>
/// The buffer of a message that is being written or read. A session also receives bytes into a packet, and reports its
/// own events with packets that have only an id. Reading and writing move a cursor through the buffer.
/// <para>
/// The header has 16 bytes: the length of the message at offset 0, the check value at 2, the sub id at 10, the number
/// of routing values at 12 and the message id at 14. All numbers are little-endian.
/// </para>
/// </summary>
public sealed partial class CPacket
{
    public const int m_wHeaderSize = 16;

    /// <summary>The largest buffer, in bytes.</summary>
    public const int MaxSize = 20480;

    /// <summary>Number of bytes by which the buffer grows at least.</summary>
    public const int GrowthStep = 512;

    // Results of CheckMessage.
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

    /// <summary>Begins a message with the given id.</summary>
    public CPacket(short wID)
    {
        SetID(wID);
        SetSize();
    }

    /// <summary>Creates an empty packet for a message that a session has received.</summary>
    public CPacket(CSession? s) => m_session = s;

    /// <summary>Creates an event of a session, such as <see cref="LOCAL_EVENT.SESSION_CONNECT"/>.</summary>
    public CPacket(short wID, CSession? s)
    {
        SetID(wID);
        m_session = s;
    }

    /// <summary>True if the session turns scrambling on or off after this packet. No packet does that.</summary>
    public bool TogleEncrypt => false;

    /// <summary>
    /// True if a value did not fit into the packet. Such a packet is never sent, because the receiver would misread all
    /// later values.
    /// </summary>
    public bool IsOverflowed { get; private set; }

    /// <summary>True if the packet ended before the last field of a record that was read from it.</summary>
    public bool IsCutShort { get; internal set; }

    /// <summary>
    /// The host of the session that has received the packet. If the session has no host any more, a new host that is
    /// connected to no client.
    /// </summary>
    public CSessionHost SHost => m_session?.Host ?? new CSessionHost(m_session);

    public CSession? Session => m_session;

    /// <summary>The bytes of the message, from the header to its end.</summary>
    public Span<byte> Bytes => m_buf.AsSpan(0, Math.Min(GetSize(), m_buf.Length));

    /// <summary>The position of the cursor.</summary>
    public int Offset => m_wOffset;

    public void SetID(short wID) => BinaryPrimitives.WriteInt16LittleEndian(m_buf.AsSpan(IdAt), wID);

    public short GetID() => BinaryPrimitives.ReadInt16LittleEndian(m_buf.AsSpan(IdAt));

    public void SetSubData(short sID) => BinaryPrimitives.WriteInt16LittleEndian(m_buf.AsSpan(SubIdAt), sID);

    public short GetSubData() => BinaryPrimitives.ReadInt16LittleEndian(m_buf.AsSpan(SubIdAt));

    public void SetSize(ushort wLength) => Poke(0, wLength);

    public ushort GetSize() => Peek<ushort>(0);

    /// <summary>Writes the length of the message into the header, if the cursor is behind its previous end.</summary>
    public void SetSize()
    {
        if (m_wOffset > GetSize())
            SetSize((ushort)m_wOffset);
    }

    public bool IsValid() => GetSize() <= MaxSize;

    public byte[] GetBuffer() => m_buf;

    public int GetBufferSize() => m_buf.Length;

    public int GetReadBytes() => m_nReadBytes;

    /// <summary>Enlarges the buffer to the given size or more. Returns false if that exceeds the limit.</summary>
    public bool ExpandIoBuffer(int nNewSize)
    {
        if (nNewSize > MaxSize)
            return false;

        Array.Resize(ref m_buf, Math.Min(MaxSize, Math.Max(nNewSize, m_buf.Length + GrowthStep)));
        return true;
    }

    /// <summary>Returns whether the buffer has space for this many bytes without growing.</summary>
    public bool CanWrite(int wLength) => m_wOffset + wLength < m_buf.Length;

    /// <summary>
    /// Enlarges the buffer if this many bytes do not fit at the cursor. Returns false if the message would be too long.
    /// </summary>
    public bool CheckPacketSize(int wLength) =>
        IsValid() && (CanWrite(wLength) || ExpandIoBuffer(m_buf.Length + wLength));

    /// <summary>Returns whether the message has this many more bytes after the cursor.</summary>
    public bool CanRead(int wLength) => m_wOffset + wLength <= ReadLimit;

    public void IncOffset(ushort wLength) => m_wOffset = Math.Min(m_wOffset + wLength, m_buf.Length);

    public void Rewind(ushort offset) => m_wOffset = Math.Min(offset, m_buf.Length);

    /// <summary>Removes everything after the header. The ids and the number of routing values stay.</summary>
    public void Clear()
    {
        m_wOffset = m_wHeaderSize;
        m_nReadBytes = 0;
        IsOverflowed = false;
        SetSize(m_wHeaderSize);
    }

    /// <summary>Replaces this message with a copy of another one.</summary>
    public void Copy(CPacket packet)
    {
        if (!TryGrowTo(packet.GetSize()))
            return;

        var message = packet.Bytes;
        Clear();
        message.CopyTo(m_buf);
        IsOverflowed = packet.IsOverflowed;
    }

    /// <summary>Adds to the number of bytes that a session has received into this buffer.</summary>
    public bool SetReadBytes(int nReadBytes)
    {
        if (m_nReadBytes + (long)nReadBytes > m_buf.Length)
            return false;

        m_nReadBytes += nReadBytes;
        return true;
    }

    /// <summary>
    /// Checks whether a session has received the whole message that begins at the cursor. Returns one of the constants
    /// Message….
    /// </summary>
    public int CheckMessage()
    {
        var received = m_nReadBytes - m_wOffset;
        if (received < m_wHeaderSize)
            return MessageIncomplete;

        var length = Peek<ushort>(m_wOffset);
        if (length is < m_wHeaderSize or > MaxSize)
            return MessageInvalid;

        return received < length ? MessageIncomplete : MessageComplete;
    }

    /// <summary>
    /// Copies the message at the cursor of <paramref name="packet"/> into this packet, and moves that cursor behind it.
    /// </summary>
    public void Retrieve(CPacket packet)
    {
        var length = packet.Peek<ushort>(packet.m_wOffset);
        TryGrowTo(length);
        packet.m_buf.AsSpan(packet.m_wOffset, length).CopyTo(m_buf);
        packet.m_wOffset += length;
    }

    /// <summary>
    /// Makes room for the next bytes that a session receives, by removing the messages that have been read.
    /// </summary>
    public void Flush()
    {
        // PERF: while there is enough space, unread bytes are not moved.
        var isEverythingRead = m_wOffset == m_nReadBytes;
        var isNearlyFull = m_nReadBytes + GrowthStep >= MaxSize;
        if (!isEverythingRead && !isNearlyFull)
            return;

        m_buf.AsSpan(m_wOffset..m_nReadBytes).CopyTo(m_buf);
        m_nReadBytes -= m_wOffset;
        m_wOffset = 0;
    }

    private int ReadLimit => Math.Min(GetSize(), m_buf.Length);

    private bool TryGrowTo(int length) => m_buf.Length >= length || ExpandIoBuffer(length);
}
