using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Orvane.Wire.Tests;

/// <summary>Tests a real session whose server is a plain socket that the test controls.</summary>
public sealed class SessionTests : IDisposable
{
    private const short Connected = 2;
    private const short Closed = 3;
    private const short Probe = 6;
    private const short ProbeAnswer = 7;
    private const int Patience = 30000;

    private readonly TcpListener listener = new(IPAddress.Loopback, 0);
    private readonly BlockingCollection<CPacket> events = [];
    private readonly HandClock clock = new();
    private readonly CSessionHost host;
    private NetworkStream peer = null!;
    private uint sent;
    private uint received;

    public SessionTests()
    {
        listener.Start();
        host = new CSessionHost
        {
            Clock = clock,
            KeepAlive = 30000,
            m_bHostType = HOST_TYPE.HOST_CLIENT,
        };
        host.SetEventCallback(events.Add);
    }

    private int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public void Dispose()
    {
        host.DetachSession(bAtOnce: true);
        peer?.Dispose();
        listener.Dispose();
    }

    [Fact]
    public void Messages_arrive_in_order_however_they_are_split_and_a_truncated_last_one_is_dropped()
    {
        Connect();
        byte[] wire =
        [
            .. Scrambled(4100),
            .. Scrambled(ProbeAnswer),
            .. Scrambled(Closed),
            .. Scrambled(Probe),
            .. Scrambled(4101, 20480),
        ];
        foreach (byte[] piece in wire.Chunk(7))
            peer.Write(piece);

        Assert.Equal([4100, Probe, 4101], new[] { Next().GetID(), Next().GetID(), Next().GetID() });
        Assert.Equal(ProbeAnswer, ReadAtPeer().GetID());
        peer.Write(Scrambled(4102, 100).AsSpan(0, 99));
        peer.Socket.Shutdown(SocketShutdown.Send);
        ExpectClose(SOCK_ERROR.HOST_CLOSED);
    }

    [Theory]
    [InlineData(0, SOCK_ERROR.INVALIDPACKET)]
    [InlineData(12, SOCK_ERROR.DECRYPT)]
    public void A_damaged_message_closes_the_session_after_the_messages_before_it(int at, SOCK_ERROR error)
    {
        Connect();
        byte[] good = Scrambled(4100),
            bad = Scrambled(4101);
        bad[at] ^= 16;
        peer.Write([.. good, .. bad, .. Scrambled(4102)]);

        Assert.Equal(4100, Next().GetID());
        ExpectClose(error);
    }

    [Theory]
    [InlineData("localhost")]
    [InlineData("::1")]
    [InlineData(null)]
    public void Connecting_to_an_unreachable_address_fails(string? address)
    {
        host.Connect(address, Port);
        ExpectClose(SOCK_ERROR.CONNECT);
    }

    [Fact]
    public void A_room_can_have_an_IPv4_or_IPv6_address()
    {
        using var room = new TcpListener(IPAddress.IPv6Loopback, 0);
        room.Start();
        host.Connect("::1", ((IPEndPoint)room.LocalEndpoint).Port);

        Assert.Equal(Connected, Next().GetID());
    }

    [Fact]
    public void A_connection_attempt_that_never_completes_times_out()
    {
        host.InitConnect();
        host.StartCheckAlive();
        clock.Advance(3500);
        ExpectClose(SOCK_ERROR.CONNECT);
    }

    [Fact]
    public void A_graceful_shutdown_sends_everything_first_and_accepts_nothing_more()
    {
        Connect();
        for (int i = 0; i < 600; i++)
            Assert.True(host.Send(Sized((short)(4100 + i), CSession.MaxSendSize)));
        host.ShutDown(bAtOnce: false);

        Assert.False(host.Send(new CPacket(4100)));
        for (int i = 0; i < 600; i++)
            Assert.Equal(4100 + i, ReadAtPeer().GetID());
        ExpectClose(SOCK_ERROR.SELF);
    }

    [Fact]
    public void A_graceful_shutdown_does_not_wait_for_ever_for_a_peer_that_stopped_reading()
    {
        Connect();
        var packet = Sized(4100, CSession.MaxSendSize);
        for (int i = 0; i < 5000; i++)
            host.Send(packet);
        host.ShutDown(bAtOnce: false);

        clock.Advance(3499);
        ExpectClose(SOCK_ERROR.SELF);
    }

    [Fact]
    public void The_last_messages_of_a_disconnected_peer_are_still_received()
    {
        // The session reads its first message when the callback for the connect event has ended.
        using var mayRead = new ManualResetEventSlim();
        host.SetEventCallback(packet =>
        {
            events.Add(packet);
            mayRead.Wait();
        });
        Connect();
        peer.Write([.. Scrambled(4100), .. Scrambled(4101)]);
        peer.Socket.LingerState = new LingerOption(true, 0);
        peer.Dispose();
        Assert.True(
            SpinWait.SpinUntil(() => !host.Send(new CPacket(4102)) || host.GetSockError() != SOCK_ERROR.NONE, Patience)
        );

        mayRead.Set();
        Assert.Equal([4100, 4101], new[] { Next().GetID(), Next().GetID() });
        ExpectClose(SOCK_ERROR.SENDCOMPLETE);
    }

    [Fact]
    public void A_message_too_long_to_send_ends_the_session_and_the_host_can_overwrite_the_error()
    {
        Connect();
        host.Send(Sized(4100, CSession.MaxSendSize + 1));
        Assert.Equal((Closed, SOCK_ERROR.SEND), (Next().GetID(), host.GetSockError()));

        host.ShutDown(bAtOnce: true);
        Assert.Equal(SOCK_ERROR.SELF, host.GetSockError());
    }

    [Fact]
    public void A_silent_server_is_probed_and_the_session_times_out_without_a_reply()
    {
        Connect();
        WaitForTimer(30000);
        clock.Advance(30000);
        Assert.Equal(Probe, ReadAtPeer().GetID());
        peer.Write(Scrambled(ProbeAnswer));
        WaitForTimer(31000);

        host.Send(new CPacket(4100));
        WaitForTimer(3500);
        clock.Advance(3000);
        host.Send(new CPacket(4101));
        Assert.Equal([4100, 4101], new[] { ReadAtPeer().GetID(), ReadAtPeer().GetID() });
        clock.Advance(500);
        Assert.Equal(Probe, ReadAtPeer().GetID());
        clock.Advance(3498);
        Assert.Equal(SOCK_ERROR.NONE, host.GetSockError());
        clock.Advance(1);
        ExpectClose(SOCK_ERROR.TIMEOUT);
    }

    [Fact]
    public void The_close_event_of_a_replaced_socket_has_its_own_host()
    {
        Connect();
        using var first = peer;
        host.Connect("127.0.0.1", Port);
        Accept();

        var both = new[] { Next(), Next() }.ToDictionary(packet => packet.GetID(), packet => packet.SHost);
        Assert.Same(host, both[Connected]);
        Assert.Equal(HOST_TYPE.HOST_NULL, both[Closed].m_bHostType);
        both[Closed].Disconnected();
        host.Send(new CPacket(4100));
        Assert.Equal(4100, ReadAtPeer().GetID());
    }

    [Fact]
    public void A_thousand_reconnects_close_exactly_once_each_and_leave_no_sessions_in_memory()
    {
        host.Clock = TimeProvider.System;
        _ = Task.Run(async () =>
        {
            for (var random = new Random(6); await listener.AcceptSocketAsync() is var socket; socket.Dispose())
                socket.LingerState = new LingerOption(random.Next(2) == 0, 0);
        });
        ConcurrentBag<WeakReference> closed = [];
        using var closes = new SemaphoreSlim(0);
        host.SetEventCallback(packet =>
        {
            if (packet.GetID() != Closed)
                return;
            closed.Add(new WeakReference(packet.SHost));
            closes.Release();
        });

        for (int i = 0; i < 1000; i++)
        {
            host.Connect("127.0.0.1", Port);
            host.Send(new CPacket(4100));
            if (i % 3 == 0)
                host.ShutDown(bAtOnce: i % 2 == 0);
            if (i % 2 == 1)
                Assert.True(closes.Wait(Patience) && closes.Wait(Patience), $"A close event of round {i} is missing.");
        }

        host.Disconnected();
        Assert.False(closes.Wait(100));
        Assert.True(SpinWait.SpinUntil(Collected, Patience), "Sessions are still held.");

        bool Collected()
        {
            GC.Collect();
            return closed.All(weak => weak.Target == null || weak.Target == host);
        }
    }

    private static CPacket Sized(short id, int length)
    {
        var packet = new CPacket(id);
        packet.ExpandIoBuffer(length);
        packet.SetSize((ushort)length);
        return packet;
    }

    private void Connect()
    {
        host.Connect("127.0.0.1", Port);
        Accept();
        Assert.Equal(Connected, Next().GetID());
    }

    private void Accept() =>
        peer = new NetworkStream(listener.AcceptSocket(), ownsSocket: true) { ReadTimeout = Patience };

    private CPacket Next() =>
        events.TryTake(out var packet, Patience) ? packet : throw new TimeoutException("No event came.");

    private void WaitForTimer(long left) =>
        Assert.True(SpinWait.SpinUntil(() => clock.Left == left, Patience), $"{clock.Left} ms are left.");

    private void ExpectClose(SOCK_ERROR error)
    {
        Assert.Equal((Closed, error), (Next().GetID(), host.GetSockError()));
        host.ShutDown(bAtOnce: true);
        host.Disconnected();
        Assert.Equal(SOCK_ERROR.NONE, host.GetSockError());
        Assert.False(events.TryTake(out _, 50), "An event followed the close.");
    }

    private byte[] Scrambled(short id, int length = CPacket.m_wHeaderSize)
    {
        var packet = Sized(id, length);
        Crypt.Encrypt(sent++, packet);
        return packet.Bytes.ToArray();
    }

    private CPacket ReadAtPeer()
    {
        var bytes = new byte[CPacket.MaxSize];
        peer.ReadExactly(bytes, 0, 2);
        int length = BitConverter.ToUInt16(bytes);
        peer.ReadExactly(bytes, 2, length - 2);
        var packet = Packets.From(bytes.AsSpan(0, length));
        Assert.True(Crypt.Decrypt(received++, packet));
        return packet;
    }
}
