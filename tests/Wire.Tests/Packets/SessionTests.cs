using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;

namespace Orvane.Wire.Tests;

/// <summary>
/// Tests the client's connection to a server. The client is real, and the server is a plain socket that the test
/// controls.
/// </summary>
public sealed class SessionTests : IDisposable
{
    // Events that the client raises by itself. The server can send messages with the same ids.
    private const short Connected = 2;
    private const short Closed = 3;

    // Each side can ask whether the other one is still there.
    private const short AliveRequest = 6;
    private const short AliveReply = 7;

    // Any messages of the game.
    private const short FirstMessage = 4100;
    private const short SecondMessage = 4101;
    private const short ThirdMessage = 4102;

    // Milliseconds without a message until the client sends an AliveRequest.
    private const int SilenceUntilCheck = 30_000;

    // Milliseconds until the test gives up waiting for something that should happen at once.
    private const int MaxWait = 30_000;

    private readonly TcpListener listener = new(IPAddress.Loopback, 0);
    private readonly BlockingCollection<CPacket> events = [];
    private readonly ManualClock clock = new();
    private readonly CSessionHost client;
    private NetworkStream server = null!;

    // Scrambling depends on how many messages were sent before in the same direction.
    private uint sentByServer;
    private uint readByServer;

    public SessionTests()
    {
        listener.Start();
        client = new CSessionHost
        {
            Clock = clock,
            KeepAlive = SilenceUntilCheck,
            m_bHostType = HOST_TYPE.HOST_CLIENT,
        };
        client.SetEventCallback(events.Add);
    }

    private int Port => ((IPEndPoint)listener.LocalEndpoint).Port;

    public void Dispose()
    {
        client.DetachSession(bAtOnce: true);
        server?.Dispose();
        listener.Dispose();
    }

    [Fact]
    public void Messages_of_any_size_arrive_in_order_even_if_they_are_split_into_small_pieces()
    {
        Connect();

        // These are the bytes of three messages.
        byte[] bytes =
        [
            .. Scramble(FirstMessage),
            .. Scramble(SecondMessage, CPacket.MaxSize),
            .. Scramble(ThirdMessage),
        ];
        // The second message is as long as possible. Send all of them in pieces of seven bytes.
        foreach (byte[] piece in bytes.Chunk(7))
            server.Write(piece);

        Assert.Equal(FirstMessage, NextEvent().GetID());
        Assert.Equal(SecondMessage, NextEvent().GetID());
        Assert.Equal(ThirdMessage, NextEvent().GetID());
    }

    [Fact]
    public void A_message_that_ends_too_early_is_dropped()
    {
        Connect();

        // The last byte is missing, and the server sends nothing more.
        server.Write(Scramble(FirstMessage, length: 100).AsSpan(0, 99));
        server.Socket.Shutdown(SocketShutdown.Send);

        // The client reports no message, but only that the server has closed the connection.
        ExpectClose(SOCK_ERROR.HOST_CLOSED);
    }

    [Fact]
    public void A_server_cannot_forge_the_events_of_a_session()
    {
        Connect();

        // The client must ignore the first three ids. Only the last one belongs to a message of the game.
        server.Write([.. Scramble(Closed), .. Scramble(Connected), .. Scramble(AliveReply), .. Scramble(FirstMessage)]);

        Assert.Equal(FirstMessage, NextEvent().GetID());
    }

    [Fact]
    public void A_client_answers_if_the_server_asks_whether_it_is_still_there()
    {
        Connect();

        server.Write(Scramble(AliveRequest));

        // The game hears of the question as well, but the client answers it by itself.
        Assert.Equal(AliveRequest, NextEvent().GetID());
        Assert.Equal(AliveReply, ReadAtServer().GetID());
    }

    [Theory]
    [InlineData(0, SOCK_ERROR.INVALIDPACKET)] // The first bytes are the length.
    [InlineData(12, SOCK_ERROR.DECRYPT)] // The other bytes are protected by a check value.
    public void A_damaged_message_closes_the_session_after_the_messages_before_it(int damagedByte, SOCK_ERROR error)
    {
        Connect();

        // The server sends three messages, of which the second one is damaged.
        byte[] good = Scramble(FirstMessage);
        byte[] damaged = Scramble(SecondMessage);
        // Change a single bit.
        damaged[damagedByte] ^= 16;
        server.Write([.. good, .. damaged, .. Scramble(ThirdMessage)]);

        Assert.Equal(FirstMessage, NextEvent().GetID());
        ExpectClose(error);
    }

    [Theory]
    [InlineData("localhost")] // Only numeric addresses are supported.
    [InlineData("::1")] // The server listens only on IPv4.
    [InlineData(null)] // There is no address at all.
    public void Connecting_to_an_unreachable_address_fails(string? address)
    {
        // A server is waiting at this port, but not at this address.
        client.Connect(address, Port);

        ExpectClose(SOCK_ERROR.CONNECT);
    }

    [Fact]
    public void A_server_can_have_an_IPv6_address()
    {
        using var serverWithIPv6 = new TcpListener(IPAddress.IPv6Loopback, 0);
        serverWithIPv6.Start();

        // "::1" is the address of this computer.
        client.Connect("::1", ((IPEndPoint)serverWithIPv6.LocalEndpoint).Port);

        Assert.Equal(Connected, NextEvent().GetID());
    }

    [Fact]
    public void Connecting_fails_if_it_takes_longer_than_3500_ms()
    {
        // Starts the timer without a connection.
        client.InitConnect();
        client.StartCheckAlive();

        // The clock belongs to the test, so this takes no time.
        clock.Advance(3500);

        ExpectClose(SOCK_ERROR.CONNECT);
    }

    [Fact]
    public void A_graceful_shutdown_sends_all_waiting_messages_but_accepts_no_new_ones()
    {
        const int MessageCount = 600;
        Connect();
        for (int i = 0; i < MessageCount; i++)
            Assert.True(client.Send(CreatePacket((short)(FirstMessage + i), CSession.MaxSendSize)));

        client.ShutDown(bAtOnce: false);

        Assert.False(client.Send(new CPacket(FirstMessage)));
        for (int i = 0; i < MessageCount; i++)
            Assert.Equal(FirstMessage + i, ReadAtServer().GetID());
        // SELF means that the client itself has closed the session.
        ExpectClose(SOCK_ERROR.SELF);
    }

    [Fact]
    public void A_graceful_shutdown_gives_up_after_3499_ms_if_the_server_reads_nothing()
    {
        Connect();

        // Send more than the buffers of the operating system can hold, so that some messages are still waiting.
        var packet = CreatePacket(FirstMessage, CSession.MaxSendSize);
        for (int i = 0; i < 5000; i++)
            client.Send(packet);
        client.ShutDown(bAtOnce: false);

        clock.Advance(3499);

        // SELF means that the client itself has ended the connection.
        ExpectClose(SOCK_ERROR.SELF);
    }

    [Fact]
    public void The_last_messages_of_a_server_are_received_even_if_sending_to_it_already_fails()
    {
        var mayRead = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        client.WaitBeforeRead = () => mayRead.Task;
        Connect();

        // The server sends two messages and breaks the connection, before the client reads anything.
        server.Write([.. Scramble(FirstMessage), .. Scramble(SecondMessage)]);
        server.Socket.LingerState = new LingerOption(enable: true, seconds: 0);
        server.Dispose();
        Assert.True(SpinWait.SpinUntil(FailsToSend, MaxWait));

        // Only now may the client read.
        mayRead.SetResult();

        Assert.Equal(FirstMessage, NextEvent().GetID());
        Assert.Equal(SecondMessage, NextEvent().GetID());
        // The reason is that the client could not send.
        ExpectClose(SOCK_ERROR.SENDCOMPLETE);

        bool FailsToSend() => !client.Send(new CPacket(ThirdMessage)) || client.GetSockError() != SOCK_ERROR.NONE;
    }

    [Fact]
    public void A_message_that_is_too_long_to_send_closes_the_session()
    {
        Connect();

        // This message is one byte too long.
        client.Send(CreatePacket(FirstMessage, CSession.MaxSendSize + 1));

        Assert.Equal(Closed, NextEvent().GetID());
        Assert.Equal(SOCK_ERROR.SEND, client.GetSockError());
    }

    [Fact]
    public void After_a_failure_the_client_can_still_say_that_it_has_closed_the_session_itself()
    {
        Connect();
        // This message is too long, so the session fails and closes.
        client.Send(CreatePacket(FirstMessage, CSession.MaxSendSize + 1));
        Assert.Equal(Closed, NextEvent().GetID());

        client.ShutDown(bAtOnce: true);

        // SELF replaces the reason of the failure.
        Assert.Equal(SOCK_ERROR.SELF, client.GetSockError());
    }

    [Fact]
    public void A_server_that_has_been_silent_for_some_time_is_asked_whether_it_is_still_there()
    {
        Connect();
        // The client begins to count the silence when it has connected.
        WaitForTimer(SilenceUntilCheck);

        clock.Advance(SilenceUntilCheck);

        Assert.Equal(AliveRequest, ReadAtServer().GetID());

        // The reply starts the time again. It gets a second longer, so that many clients are not all checked at once.
        server.Write(Scramble(AliveReply));
        WaitForTimer(SilenceUntilCheck + 1000);
    }

    [Fact]
    public void A_server_that_does_not_react_to_messages_is_asked_after_3500_ms_and_given_up_after_3499_more()
    {
        Connect();
        // The client begins to count the silence when it has connected.
        WaitForTimer(SilenceUntilCheck);

        client.Send(new CPacket(FirstMessage));
        // From now on, the client expects some reaction within 3500 ms.
        WaitForTimer(3500);

        // Another message does not delay the check.
        clock.Advance(3000);
        client.Send(new CPacket(SecondMessage));
        Assert.Equal(FirstMessage, ReadAtServer().GetID());
        Assert.Equal(SecondMessage, ReadAtServer().GetID());
        clock.Advance(500);
        Assert.Equal(AliveRequest, ReadAtServer().GetID());

        clock.Advance(3498);
        Assert.Equal(SOCK_ERROR.NONE, client.GetSockError());
        clock.Advance(1);
        ExpectClose(SOCK_ERROR.TIMEOUT);
    }

    [Fact]
    public void The_close_event_of_an_old_connection_does_not_affect_the_new_one()
    {
        Connect();
        using var oldConnection = server;
        client.Connect("127.0.0.1", Port);
        AcceptConnection();

        // The new session connects and the old one closes, in any order.
        CPacket[] bothEvents = [NextEvent(), NextEvent()];
        var connectEvent = bothEvents.Single(packet => packet.GetID() == Connected);
        var closeEvent = bothEvents.Single(packet => packet.GetID() == Closed);
        Assert.Same(client, connectEvent.SHost);

        // The game handles a close event like this. It must not close the new session.
        Assert.Equal(HOST_TYPE.HOST_NULL, closeEvent.SHost.m_bHostType);
        closeEvent.SHost.Disconnected();
        client.Send(new CPacket(FirstMessage));
        Assert.Equal(FirstMessage, ReadAtServer().GetID());
    }

    [Fact]
    public void Each_of_a_thousand_connections_closes_exactly_once_and_is_then_removed_from_memory()
    {
        client.Clock = TimeProvider.System;
        _ = Task.Run(AcceptAndCloseConnections);
        ConcurrentBag<WeakReference> closedHosts = [];
        using var closeEvents = new SemaphoreSlim(0);
        client.SetEventCallback(packet =>
        {
            if (packet.GetID() != Closed)
                return;
            closedHosts.Add(new WeakReference(packet.SHost));
            closeEvents.Release();
        });

        for (int round = 0; round < 1000; round++)
        {
            // This also closes the connection of the previous round.
            client.Connect("127.0.0.1", Port);
            client.Send(new CPacket(FirstMessage));
            // In every third round, the client also closes the connection itself.
            if (round % 3 == 0)
                client.ShutDown(bAtOnce: round % 2 == 0);

            // Waits only in every second round, so that some connections are replaced while they still connect.
            if (round % 2 == 1)
            {
                bool haveBothClosed = closeEvents.Wait(MaxWait) && closeEvents.Wait(MaxWait);
                Assert.True(haveBothClosed, $"A close event of round {round} is missing.");
            }
        }

        client.Disconnected();
        Assert.False(closeEvents.Wait(100), "A connection has closed twice.");
        Assert.True(SpinWait.SpinUntil(AreRemovedFromMemory, MaxWait), "Some connections are still in memory.");

        // The server closes each connection at once, gracefully or not.
        async Task AcceptAndCloseConnections()
        {
            var random = new Random(6);
            while (true)
            {
                using var socket = await listener.AcceptSocketAsync();
                socket.LingerState = new LingerOption(enable: random.Next(2) == 0, seconds: 0);
            }
        }

        bool AreRemovedFromMemory()
        {
            GC.Collect();
            return closedHosts.All(host => host.Target == null || host.Target == client);
        }
    }

    private static CPacket CreatePacket(short id, int length)
    {
        var packet = new CPacket(id);
        packet.ExpandIoBuffer(length);
        packet.SetSize((ushort)length);
        return packet;
    }

    private void Connect()
    {
        client.Connect("127.0.0.1", Port);
        AcceptConnection();
        Assert.Equal(Connected, NextEvent().GetID());
    }

    private void AcceptConnection() =>
        server = new NetworkStream(listener.AcceptSocket(), ownsSocket: true) { ReadTimeout = MaxWait };

    /// <summary>Waits for the next event or message of the client.</summary>
    private CPacket NextEvent() =>
        events.TryTake(out var packet, MaxWait) ? packet : throw new TimeoutException("No event came.");

    /// <summary>Waits until the client has set its timer to a number of milliseconds.</summary>
    private void WaitForTimer(long milliseconds)
    {
        bool isSet = SpinWait.SpinUntil(() => clock.MillisecondsLeft == milliseconds, MaxWait);
        Assert.True(isSet, $"{clock.MillisecondsLeft} ms are left.");
    }

    /// <summary>Checks that the session closes for this reason, and that no event follows.</summary>
    private void ExpectClose(SOCK_ERROR error)
    {
        Assert.Equal(Closed, NextEvent().GetID());
        Assert.Equal(error, client.GetSockError());

        client.ShutDown(bAtOnce: true);
        client.Disconnected();
        Assert.Equal(SOCK_ERROR.NONE, client.GetSockError());
        Assert.False(events.TryTake(out _, 50), "An event followed the close event.");
    }

    /// <summary>Returns the bytes of the next message from the server.</summary>
    private byte[] Scramble(short id, int length = CPacket.m_wHeaderSize)
    {
        var packet = CreatePacket(id, length);
        Crypt.Encrypt(sentByServer++, packet);
        return packet.Bytes.ToArray();
    }

    /// <summary>Waits until the server has received a message from the client.</summary>
    private CPacket ReadAtServer()
    {
        var bytes = new byte[CPacket.MaxSize];
        server.ReadExactly(bytes, 0, sizeof(ushort));
        int length = BitConverter.ToUInt16(bytes);
        server.ReadExactly(bytes, sizeof(ushort), length - sizeof(ushort));
        var packet = Packets.From(bytes.AsSpan(0, length));
        Assert.True(Crypt.Decrypt(readByServer++, packet));
        return packet;
    }
}
