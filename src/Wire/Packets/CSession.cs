using System.Net;
using System.Net.Sockets;

namespace P6NetLib;

/// <summary>
/// One TCP connection. Every failure becomes an error code and a shutdown, and the last event is always exactly one
/// close event. Any thread may call it; events are raised on socket and pool threads, never under a lock of the
/// library.
/// </summary>
public sealed partial class CSession
{
    /// <summary>The longest message that can be sent.</summary>
    public const int MaxSendSize = CPacket.MaxSize - CPacket.GrowthStep;

    // A peer that talks but never listens must not be able to fill the memory.
    private const int MaxQueued = 16384;

    // What one read brings comes at once, so a paced session takes little at a time.
    private const int MostOfAPacedRead = 4096;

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

    /// <param name="socket">An accepted socket, or none for a session that is going to connect.</param>
    /// <param name="clock">What the keep-alive timer runs on.</param>
    public CSession(Socket? socket = null, TimeProvider? clock = null)
    {
        // Without a family of addresses it reaches those of both.
        m_sock = socket ?? new Socket(SocketType.Stream, ProtocolType.Tcp);
        m_bConnected = m_sock.Connected;
        m_clock = clock ?? TimeProvider.System;
        m_recv.ExpandIoBuffer(CPacket.MaxSize);
        m_recv.Rewind(0);
    }

    public CSessionHost? Host { get; set; }

    /// <summary>
    /// How many messages have been given to it and how many it has passed on, which tells what is still under way.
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
    /// Awaited before each read from the socket, so that a receiver who is behind holds the sender back.
    /// </summary>
    public Func<Task>? Pace { get; set; }

    /// <summary>
    /// Sets who gets the connect event, every received message and the close event. It must not throw.
    /// </summary>
    public void SetEventCallback(Action<CPacket>? cb) => OnSessionEvent = cb;

    /// <summary>Starts to connect to a numeric address.</summary>
    public void Connect(string? ip, int port)
    {
        StartTimer();
        _ = Run(() => ConnectTo(ip, port));
    }

    /// <summary>Starts to receive on an accepted socket.</summary>
    public void Start() => _ = Run(null);

    /// <summary>Queues a finished packet. The packet is left as it is, so one may be given to many sessions.</summary>
    public bool Send(CPacket p)
    {
        if (!Hold(p))
            return false;

        ScheduleSending();
        return true;
    }

    /// <summary>
    /// Queues a packet to leave together with later ones, at the next send, flush or graceful shutdown.
    /// </summary>
    public bool Hold(CPacket p)
    {
        lock (m_lock)
        {
            if (m_bShutdown || !IsValid() || p.IsOverflowed || p.GetSize() < CPacket.m_wHeaderSize)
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

    /// <summary>Starts to send what is held, on the calling thread; it never waits for the peer.</summary>
    public void Flush()
    {
        if (BecomeSender())
            _ = _SendAsync();
    }

    /// <summary>Ends the session at once, or after everything queued has been sent.</summary>
    public void Shutdown(bool bAtOnce)
    {
        lock (m_lock)
        {
            SetError(SOCK_ERROR.SELF);
            if (bAtOnce || (m_bCanSend && m_qSend.Count == 0))
            {
                Close();
            }
            else if (!m_bShutdown)
            {
                m_bShutdown = true;
                AwaitLastSends();
                ScheduleSending();
            }
        }
    }

    /// <summary>Releases timer, queue and socket; never fails.</summary>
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
                SayGoodbye();
            }

            m_sock.Dispose();

            // The receiver comes back here when it ends, so that no message can follow the close event.
            if (!m_bReceiving)
                OnDisconnect();
        }
    }

    public bool IsValid() => m_bConnected;

    /// <summary>The first error stays.</summary>
    public void SetError(SOCK_ERROR e)
    {
        lock (m_lock)
            m_error = m_error == SOCK_ERROR.NONE ? e : m_error;
    }

    public SOCK_ERROR GetError() => m_error;

    public void SetErrorSelf()
    {
        lock (m_lock)
            m_error = SOCK_ERROR.SELF;
    }

    private static bool IsSocketFailure(Exception failure) =>
        failure is SocketException or ObjectDisposedException or OperationCanceledException or NotSupportedException;

    private void Raise(LOCAL_EVENT id) => OnSessionEvent?.Invoke(new CPacket((short)id, this));

    private void OnDisconnect()
    {
        if (!m_bCloseing)
        {
            m_bCloseing = true;
            ThreadPool.UnsafeQueueUserWorkItem(static session => session.ClosingSession(), this, preferLocal: false);
        }
    }

    private void ClosingSession() => Raise(LOCAL_EVENT.SESSION_CLOSE);

    private void Fail(SOCK_ERROR error)
    {
        SetError(error);
        Shutdown(bAtOnce: true);
    }

    private void SayGoodbye()
    {
        try
        {
            m_sock.Shutdown(SocketShutdown.Both);
        }
        catch (SocketException)
        {
            // The peer has gone already.
        }
    }

    private async Task Run(Func<Task>? connect)
    {
        lock (m_lock)
            m_bReceiving = true;

        try
        {
            m_sock.NoDelay = true;
            await (connect?.Invoke() ?? Task.CompletedTask).ConfigureAwait(false);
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
                Fail(SOCK_ERROR.WAITFORMESSAGE);
            }
        }
    }

    private async Task ConnectTo(string? ip, int port)
    {
        if (!IPAddress.TryParse(ip, out var address) || port is < 1 or > IPEndPoint.MaxPort)
            throw new SocketException((int)SocketError.AddressNotAvailable);

        await m_sock.ConnectAsync(address, port).ConfigureAwait(false);
        lock (m_lock)
            m_bConnected = !m_bShutdown;

        if (IsValid())
            Raise(LOCAL_EVENT.SESSION_CONNECT);
    }

    private async Task WaitForMessage()
    {
        while (IsValid())
        {
            if (Pace != null)
                await Pace().ConfigureAwait(false);

            m_recv.Flush();
            KeepAliveRecvInterval();
            var room = m_recv.GetBuffer().AsMemory(m_recv.GetReadBytes());
            if (Pace != null)
                room = room[..Math.Min(room.Length, MostOfAPacedRead)];
            var count = await m_sock.ReceiveAsync(room).ConfigureAwait(false);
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

    private void _RecieveAsync()
    {
        while (!m_bShutdown && m_recv.CheckMessage() is var state and not CPacket.MessageIncomplete)
        {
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

            if (!IsBypassPacket((LOCAL_EVENT)packet.GetID()))
                OnSessionEvent?.Invoke(packet);

            m_nRecvNum++;
        }
    }

    private bool IsBypassPacket(LOCAL_EVENT id)
    {
        if (id == LOCAL_EVENT.SESSION_ALIVE_REQ)
            Send(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_ACK));

        // A message with the id of a local event would pass for a second connect or close.
        return id is LOCAL_EVENT.SESSION_ALIVE_ACK or LOCAL_EVENT.SESSION_CONNECT or LOCAL_EVENT.SESSION_CLOSE;
    }

    private bool BecomeSender()
    {
        lock (m_lock)
        {
            var due = m_bCanSend && m_qSend.Count > 0;
            m_bCanSend &= !due;
            return due;
        }
    }

    private void ScheduleSending()
    {
        if (BecomeSender())
            ThreadPool.UnsafeQueueUserWorkItem(static session => _ = session._SendAsync(), this, preferLocal: false);
    }

    private async Task _SendAsync()
    {
        try
        {
            while (_Send() is > 0 and var size)
            {
                for (var sent = 0; sent < size; )
                    sent += await m_sock.SendAsync(m_bufSend.AsMemory(sent..size)).ConfigureAwait(false);
            }
        }
        catch (Exception failure) when (IsSocketFailure(failure))
        {
            EndSending();
        }
    }

    // What a peer has said before it went may still wait to be read, such as that it leaves. The receiver ends the
    // session after that.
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
    /// Moves as many queued messages as fit into the send buffer and gives their size; with 0 the sender rests.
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
                // Either the next message is too long ever to fit, or a graceful shutdown, which has its code, is
                // complete.
                Fail(SOCK_ERROR.SEND);
            }

            return size;
        }
    }
}
