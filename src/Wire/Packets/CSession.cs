using System.Net;
using System.Net.Sockets;

namespace P6NetLib;

/// <summary>
/// A TCP connection that sends and receives packets. Its methods never throw: after a failure, <see cref="GetError"/>
/// gives the reason and the session closes. The last event is always one close event.
/// <para>Any thread may call a session. Events come on threads of the thread pool, while no lock is held.</para>
/// </summary>
public sealed partial class CSession
{
    /// <summary>The longest message that can be sent, in bytes.</summary>
    public const int MaxSendSize = CPacket.MaxSize - CPacket.GrowthStep;

    // Number of messages that can wait to be sent. If the other side stops reading, the session fails instead of
    // filling the memory.
    private const int MaxQueued = 16384;

    // Number of bytes for each read of a session that waits between reads. Their messages are all handled at once, so
    // there should be few.
    private const int MaxReadWithWaiting = 4096;

    private readonly Lock m_lock = new();
    private readonly Socket m_sock;
    private readonly Queue<CPacket> m_qSend = new();
    private readonly CPacket m_recv = new();
    private readonly byte[] m_bufSend = new byte[CPacket.MaxSize];
    private Action<CPacket>? OnSessionEvent;
    private bool m_crypt = true;
    private uint m_nSentNum;
    private uint m_nRecvNum;
    private bool m_bCanSend = true;
    private bool m_bReceiving;
    private bool m_bCloseing;
    private volatile bool m_bConnected;
    private volatile bool m_bShutdown;
    private volatile SOCK_ERROR m_error;

    /// <param name="socket">A socket that the server has accepted, or null for a session that calls Connect.</param>
    /// <param name="clock">The clock of the keep-alive timer.</param>
    public CSession(Socket? socket = null, TimeProvider? clock = null)
    {
        // Without an address family, the socket can connect to IPv4 and IPv6 addresses.
        m_sock = socket ?? new Socket(SocketType.Stream, ProtocolType.Tcp);
        m_bConnected = m_sock.Connected;
        m_clock = clock ?? TimeProvider.System;
        m_recv.ExpandIoBuffer(CPacket.MaxSize);
        m_recv.Rewind(0);
    }

    public CSessionHost? Host { get; set; }

    /// <summary>
    /// Number of messages that were given to this session to send, and number of messages that it has received and
    /// reported. Tests use them to find out whether messages are still on the way.
    /// </summary>
    public (uint Sent, uint Received) Traffic
    {
        get
        {
            lock (m_lock)
                return (m_nSentNum + (uint)m_qSend.Count, Volatile.Read(ref m_nRecvNum));
        }
    }

    /// <summary>
    /// Called before each read from the socket. While the returned task runs, nothing is read, so that a slow receiver
    /// slows the sender down. Null if the session never waits.
    /// </summary>
    public Func<Task>? WaitBeforeRead { get; set; }

    /// <summary>
    /// Sets the callback for the connect event, for each received message and for the close event. It must not throw.
    /// </summary>
    public void SetEventCallback(Action<CPacket>? cb) => OnSessionEvent = cb;

    /// <summary>Starts to connect to an IP address. Host names are not resolved.</summary>
    public void Connect(string? ip, int port)
    {
        StartTimer();
        _ = Run(() => ConnectTo(ip, port));
    }

    /// <summary>Starts to receive messages on a socket that the server has accepted.</summary>
    public void Start() => _ = Run(connect: null);

    /// <summary>
    /// Sends a finished packet soon, on another thread. The packet is not changed, so it can be given to several
    /// sessions. Returns false if the session cannot send it.
    /// </summary>
    public bool Send(CPacket p)
    {
        if (!TryQueue(p))
            return false;

        ScheduleSending();
        return true;
    }

    /// <summary>
    /// Adds a packet to the queue without sending it yet. It is sent together with the next packets, or by
    /// <see cref="Flush"/> or a graceful shutdown. Returns false if the session cannot send it.
    /// </summary>
    public bool TryQueue(CPacket p)
    {
        lock (m_lock)
        {
            var canSend = IsValid() && !m_bShutdown;
            var isComplete = !p.IsOverflowed && p.GetSize() >= CPacket.m_wHeaderSize;
            if (!canSend || !isComplete)
                return false;

            if (m_qSend.Count >= MaxQueued)
            {
                Fail(SOCK_ERROR.SEND);
                return false;
            }

            m_qSend.Enqueue(p);
            return true;
        }
    }

    /// <summary>Starts to send the queued packets on the calling thread. Never waits for the other side.</summary>
    public void Flush()
    {
        if (TryBeginSending())
            _ = _SendAsync();
    }

    /// <summary>Ends the session, either at once or after all queued packets have been sent.</summary>
    public void Shutdown(bool bAtOnce)
    {
        lock (m_lock)
        {
            SetError(SOCK_ERROR.SELF);
            var isEverythingSent = m_bCanSend && m_qSend.Count == 0;
            if (bAtOnce || isEverythingSent)
            {
                Close();
            }
            else if (!m_bShutdown)
            {
                m_bShutdown = true;
                LimitShutdownTime();
                ScheduleSending();
            }
        }
    }

    /// <summary>Closes the socket and removes the timer and all queued packets. Can be called repeatedly.</summary>
    public void Close()
    {
        lock (m_lock)
        {
            m_bShutdown = true;
            EndTimer();
            m_qSend.Clear();
            if (m_bConnected)
            {
                m_bConnected = false;
                ShutdownSocket();
            }

            m_sock.Dispose();

            // No message may follow the close event. So if a message is being received now, the receiving task calls
            // Close again when it ends.
            if (!m_bReceiving)
                OnDisconnect();
        }
    }

    /// <summary>Returns whether the session is connected.</summary>
    public bool IsValid() => m_bConnected;

    /// <summary>Notes why the session ends. Only the first error counts.</summary>
    public void SetError(SOCK_ERROR e)
    {
        lock (m_lock)
        {
            if (m_error == SOCK_ERROR.NONE)
                m_error = e;
        }
    }

    public SOCK_ERROR GetError() => m_error;

    /// <summary>Notes that this side has ended the session, even if another error was noted before.</summary>
    public void SetErrorSelf()
    {
        lock (m_lock)
            m_error = SOCK_ERROR.SELF;
    }

    private static bool IsSocketFailure(Exception failure) =>
        failure is SocketException or ObjectDisposedException or OperationCanceledException or NotSupportedException;

    private void Raise(LOCAL_EVENT id) => OnSessionEvent?.Invoke(new CPacket((short)id, this));

    /// <summary>Reports the close event, once and on another thread.</summary>
    private void OnDisconnect()
    {
        if (m_bCloseing)
            return;

        m_bCloseing = true;
        ThreadPool.UnsafeQueueUserWorkItem(static session => session.ClosingSession(), this, preferLocal: false);
    }

    private void ClosingSession() => Raise(LOCAL_EVENT.SESSION_CLOSE);

    private void Fail(SOCK_ERROR error)
    {
        SetError(error);
        Shutdown(bAtOnce: true);
    }

    private void ShutdownSocket()
    {
        try
        {
            m_sock.Shutdown(SocketShutdown.Both);
        }
        catch (SocketException)
        {
            // The other side has already closed the connection.
        }
    }

    /// <summary>Connects if necessary, then receives messages until the session ends.</summary>
    private async Task Run(Func<Task>? connect)
    {
        lock (m_lock)
            m_bReceiving = true;

        try
        {
            m_sock.NoDelay = true;
            if (connect != null)
                await connect().ConfigureAwait(false);

            await WaitForMessage().ConfigureAwait(false);
        }
        catch (Exception failure) when (IsSocketFailure(failure))
        {
            SetError(IsValid() ? SOCK_ERROR.RECEIVE : SOCK_ERROR.CONNECT);
        }
        finally
        {
            lock (m_lock)
            {
                m_bReceiving = false;

                // Closes the session. The error counts only if none was noted before.
                Fail(SOCK_ERROR.WAITFORMESSAGE);
            }
        }
    }

    /// <summary>Connects to a server and reports the connect event.</summary>
    private async Task ConnectTo(string? ip, int port)
    {
        var isValidAddress = IPAddress.TryParse(ip, out var address);
        if (!isValidAddress || port is < 1 or > IPEndPoint.MaxPort)
            throw new SocketException((int)SocketError.AddressNotAvailable);

        await m_sock.ConnectAsync(address!, port).ConfigureAwait(false);
        lock (m_lock)
            m_bConnected = !m_bShutdown;

        if (IsValid())
            Raise(LOCAL_EVENT.SESSION_CONNECT);
    }

    /// <summary>Reads from the socket and handles the messages, until the session ends.</summary>
    private async Task WaitForMessage()
    {
        while (IsValid())
        {
            if (WaitBeforeRead != null)
                await WaitBeforeRead().ConfigureAwait(false);

            m_recv.Flush();
            KeepAliveRecvInterval();
            var freeSpace = m_recv.GetBuffer().AsMemory(m_recv.GetReadBytes());
            if (WaitBeforeRead != null)
                freeSpace = freeSpace[..Math.Min(freeSpace.Length, MaxReadWithWaiting)];

            var count = await m_sock.ReceiveAsync(freeSpace).ConfigureAwait(false);
            if (count == 0)
            {
                Fail(SOCK_ERROR.HOST_CLOSED);
            }
            else if (!m_bShutdown)
            {
                m_recv.SetReadBytes(count);
                _RecieveAsync();
            }
        }
    }

    /// <summary>Reports all complete messages in the receive buffer. An invalid message ends the session.</summary>
    private void _RecieveAsync()
    {
        while (!m_bShutdown)
        {
            var state = m_recv.CheckMessage();
            if (state == CPacket.MessageIncomplete)
                return;

            if (state == CPacket.MessageInvalid)
            {
                Fail(SOCK_ERROR.INVALIDPACKET);
                return;
            }

            var packet = new CPacket(this);
            packet.Retrieve(m_recv);
            if (m_crypt && !Crypt.Decrypt(m_nRecvNum, packet))
            {
                Fail(SOCK_ERROR.DECRYPT);
                return;
            }

            var isInternal = IsBypassPacket((LOCAL_EVENT)packet.GetID());
            if (!isInternal)
                OnSessionEvent?.Invoke(packet);

            m_nRecvNum++;
        }
    }

    /// <summary>
    /// Returns whether a received message is not for the game. Also replies if the other side asks whether this side is
    /// still connected.
    /// </summary>
    private bool IsBypassPacket(LOCAL_EVENT id)
    {
        if (id == LOCAL_EVENT.SESSION_ALIVE_REQ)
            Send(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_ACK));

        // Connect and close are events of this session. The callback must not mistake a message with their ids for
        // them.
        return id is LOCAL_EVENT.SESSION_ALIVE_ACK or LOCAL_EVENT.SESSION_CONNECT or LOCAL_EVENT.SESSION_CLOSE;
    }

    /// <summary>
    /// Returns whether the caller must send the queue now: there are packets, and no other thread is sending. Until the
    /// queue is empty, all further calls return false.
    /// </summary>
    private bool TryBeginSending()
    {
        lock (m_lock)
        {
            if (!m_bCanSend || m_qSend.Count == 0)
                return false;

            m_bCanSend = false;
            return true;
        }
    }

    private void ScheduleSending()
    {
        if (TryBeginSending())
            ThreadPool.UnsafeQueueUserWorkItem(static session => _ = session._SendAsync(), this, preferLocal: false);
    }

    /// <summary>Sends queued packets until the queue is empty or the connection fails.</summary>
    private async Task _SendAsync()
    {
        try
        {
            var size = _Send();
            while (size > 0)
            {
                var sent = 0;
                while (sent < size)
                    sent += await m_sock.SendAsync(m_bufSend.AsMemory(sent..size)).ConfigureAwait(false);

                size = _Send();
            }
        }
        catch (Exception failure) when (IsSocketFailure(failure))
        {
            EndSending();
        }
    }

    // Called when the other side has closed the connection. Its last messages, such as CS_LEAVE_REQ, may not have been
    // read yet. So if the session is still receiving, it stays open until they are read.
    private void EndSending()
    {
        lock (m_lock)
        {
            SetError(SOCK_ERROR.SENDCOMPLETE);
            if (m_bShutdown || !m_bReceiving)
                Close();
        }
    }

    /// <summary>
    /// Moves as many queued messages as possible to the send buffer and returns their size in bytes. Returns 0 if there
    /// is nothing left to send.
    /// </summary>
    private int _Send()
    {
        lock (m_lock)
        {
            var size = 0;
            while (m_qSend.TryPeek(out var packet) && size + packet.GetSize() <= MaxSendSize)
            {
                var message = m_bufSend.AsSpan(size, packet.Bytes.Length);
                m_qSend.Dequeue().Bytes.CopyTo(message);
                if (m_crypt)
                    Crypt.Encrypt(m_nSentNum, message);

                size += message.Length;
                m_nSentNum++;
                m_crypt ^= packet.TogleEncrypt;
            }

            m_bCanSend = size == 0;
            if (size > 0)
            {
                KeepAliveSendInterval();
            }
            else if (m_qSend.Count > 0 || m_bShutdown)
            {
                // Either the next message is too long for the buffer, or a graceful shutdown has sent everything. The
                // shutdown has already noted its own error code, which stays.
                Fail(SOCK_ERROR.SEND);
            }

            return size;
        }
    }
}
