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

    // Milliseconds in which the client expects a reaction to its own messages. Otherwise, it sends an AliveRequest.
    private const int ReactionTime = 3500;

    // Milliseconds until the client gives up if the server does not answer at all.
    private const int AnswerTime = 3499;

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

    /// <summary>The client tells the game with packets that a connection has opened or closed.</summary>
    [Fact]
    public void A_server_cannot_pretend_that_a_connection_has_opened_or_closed()
    {
        Connect();

        // The first two messages have the ids of these packets. The third one only says that the server is still there.
        server.Write([.. Scramble(Closed), .. Scramble(Connected), .. Scramble(AliveReply), .. Scramble(FirstMessage)]);

        // The game gets only the last message.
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
    [InlineData(0, SOCK_ERROR.INVALIDPACKET)] // The length of the message: 16 becomes 0, which is impossible.
    [InlineData(12, SOCK_ERROR.DECRYPT)] // Most other bytes are protected by a check value.
    public void A_damaged_message_closes_the_session_but_earlier_messages_arrive(int damagedByte, SOCK_ERROR reason)
    {
        Connect();

        // The server sends three messages. In the second one, a single bit is wrong.
        byte[] first = Scramble(FirstMessage);
        byte[] damaged = Scramble(SecondMessage);
        damaged[damagedByte] ^= 16;
        server.Write([.. first, .. damaged, .. Scramble(ThirdMessage)]);

        Assert.Equal(FirstMessage, NextEvent().GetID());
        ExpectClose(reason);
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
    public void Connecting_fails_after_3500_ms()
    {
        // Start the timer as if the client connected, but no server ever answers.
        client.InitConnect();
        client.StartCheckAlive();

        // This is the clock of the test, so nobody has to wait.
        clock.Advance(3500);

        ExpectClose(SOCK_ERROR.CONNECT);
    }

    [Fact]
    public void A_graceful_shutdown_sends_all_waiting_messages_but_accepts_no_new_ones()
    {
        Connect();
        // These are more messages than can be sent at once. Each has its own id, so that none can be missing.
        const int MessageCount = 600;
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
    public void A_graceful_shutdown_gives_up_if_the_server_does_not_read_the_last_messages()
    {
        Connect();

        // Send more than the buffers of the operating system can hold, so that some messages are still waiting.
        var packet = CreatePacket(FirstMessage, CSession.MaxSendSize);
        for (int i = 0; i < 5000; i++)
            client.Send(packet);
        client.ShutDown(bAtOnce: false);

        // The server reads nothing during this time.
        clock.Advance(AnswerTime);

        ExpectClose(SOCK_ERROR.SELF);
    }

    /// <summary>The last message can say why the server closes the connection, for example.</summary>
    [Fact]
    public void The_last_messages_of_a_server_are_received_even_if_sending_to_it_already_fails()
    {
        // The client reads nothing until the test allows it.
        var mayRead = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        client.WaitBeforeRead = () => mayRead.Task;
        Connect();

        // The server closes the connection after two messages. The client notices this when it sends something.
        server.Write([.. Scramble(FirstMessage), .. Scramble(SecondMessage)]);
        BreakConnectionAtServer();
        Assert.True(SpinWait.SpinUntil(FailsToSend, MaxWait));

        // Only now does the client read the two messages.
        mayRead.SetResult();

        Assert.Equal(FirstMessage, NextEvent().GetID());
        Assert.Equal(SecondMessage, NextEvent().GetID());
        // The session ends because the client could not send.
        ExpectClose(SOCK_ERROR.SENDCOMPLETE);

        bool FailsToSend() => !client.Send(new CPacket(ThirdMessage)) || client.GetSockError() != SOCK_ERROR.NONE;
    }

    [Fact]
    public void A_message_that_is_too_long_to_send_closes_the_session()
    {
        Connect();

        client.Send(CreatePacket(FirstMessage, length: CSession.MaxSendSize + 1));

        ExpectClose(SOCK_ERROR.SEND);
    }

    /// <summary>The game connects again after a failure, but not if the client has closed the session itself.</summary>
    [Fact]
    public void If_the_client_closes_a_session_that_has_already_failed_the_failure_no_longer_counts()
    {
        Connect();
        // This message is too long, so the session fails.
        client.Send(CreatePacket(FirstMessage, length: CSession.MaxSendSize + 1));
        Assert.Equal(Closed, NextEvent().GetID());

        client.ShutDown(bAtOnce: true);

        Assert.Equal(SOCK_ERROR.SELF, client.GetSockError());
    }

    [Fact]
    public void A_server_that_has_been_silent_for_some_time_is_asked_whether_it_is_still_there()
    {
        ConnectAndWaitForTimer();

        clock.Advance(SilenceUntilCheck);

        Assert.Equal(AliveRequest, ReadAtServer().GetID());
    }

    /// <summary>
    /// The time depends on the number of received messages, so that not all clients ask the server at the same moment.
    /// </summary>
    [Fact]
    public void A_server_that_has_answered_is_asked_again_after_a_slightly_longer_time()
    {
        ConnectAndWaitForTimer();
        clock.Advance(SilenceUntilCheck);
        Assert.Equal(AliveRequest, ReadAtServer().GetID());

        server.Write(Scramble(AliveReply));

        // The client has received one message, so the time is one second longer.
        WaitUntilTimerIsSetTo(SilenceUntilCheck + 1000);
    }

    [Fact]
    public void A_server_that_does_not_react_to_a_message_is_asked_whether_it_is_still_there()
    {
        ConnectAndWaitForTimer();

        client.Send(new CPacket(FirstMessage));
        WaitUntilTimerIsSetTo(ReactionTime);

        // The server does not react during this time.
        clock.Advance(ReactionTime);

        Assert.Equal(FirstMessage, ReadAtServer().GetID());
        Assert.Equal(AliveRequest, ReadAtServer().GetID());
    }

    /// <summary>Otherwise, a client that sends all the time would never notice that the server is gone.</summary>
    [Fact]
    public void Another_message_does_not_give_the_server_more_time_to_react()
    {
        ConnectAndWaitForTimer();
        client.Send(new CPacket(FirstMessage));
        WaitUntilTimerIsSetTo(ReactionTime);

        // Send another message shortly before the time is over.
        clock.Advance(ReactionTime - 500);
        client.Send(new CPacket(SecondMessage));
        Assert.Equal(FirstMessage, ReadAtServer().GetID());
        Assert.Equal(SecondMessage, ReadAtServer().GetID());
        clock.Advance(500);

        Assert.Equal(AliveRequest, ReadAtServer().GetID());
    }

    [Fact]
    public void A_session_closes_if_the_server_does_not_answer_whether_it_is_still_there()
    {
        ConnectAndWaitForTimer();
        clock.Advance(SilenceUntilCheck);
        Assert.Equal(AliveRequest, ReadAtServer().GetID());

        // Until the last millisecond, the server can still answer.
        clock.Advance(AnswerTime - 1);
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

        // The new connection opens and the old one closes, in any order.
        CPacket[] bothEvents = [NextEvent(), NextEvent()];
        var connectEvent = bothEvents.Single(packet => packet.GetID() == Connected);
        var closeEvent = bothEvents.Single(packet => packet.GetID() == Closed);

        // SHost is the owner of a connection. The old one has lost its owner, so it only gets a placeholder.
        Assert.Same(client, connectEvent.SHost);
        Assert.NotSame(client, closeEvent.SHost);
        Assert.Equal(HOST_TYPE.HOST_NULL, closeEvent.SHost.m_bHostType);

        // The game calls this method after a close event. Afterwards, the new connection must still work.
        closeEvent.SHost.Disconnected();
        client.Send(new CPacket(FirstMessage));
        Assert.Equal(FirstMessage, ReadAtServer().GetID());
    }

    [Fact]
    public void Each_of_a_thousand_connections_closes_exactly_once()
    {
        using var closeEvents = new SemaphoreSlim(0);

        // This waits until each connection has reported that it has closed.
        OpenAndLoseThousandConnections(closeEvents, onClosed: _ => { });

        // The game calls this method after a close event. It must not cause another one.
        client.Disconnected();
        Assert.False(closeEvents.Wait(100), "A connection has closed twice.");
    }

    [Fact]
    public void Closed_connections_are_removed_from_memory()
    {
        ConcurrentBag<WeakReference> closedHosts = [];
        using var closeEvents = new SemaphoreSlim(0);

        OpenAndLoseThousandConnections(closeEvents, onClosed: host => closedHosts.Add(new WeakReference(host)));

        // When the game calls this method after a close event, the client also forgets its last connection.
        client.Disconnected();
        Assert.True(SpinWait.SpinUntil(AreRemovedFromMemory, MaxWait), "Some connections are still in memory.");

        bool AreRemovedFromMemory()
        {
            GC.Collect();
            // The client itself stays, because it can connect again.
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

    /// <summary>Connects, and waits until the client has begun to watch how long the server is silent.</summary>
    private void ConnectAndWaitForTimer()
    {
        Connect();
        WaitUntilTimerIsSetTo(SilenceUntilCheck);
    }

    /// <summary>
    /// Connects a thousand times to a server that closes each connection at once. Checks that each connection reports
    /// its end.
    /// </summary>
    /// <param name="closeEvents">Counts the close events. At the end, it is 0 again.</param>
    /// <param name="onClosed">Gets the host of each close event.</param>
    private void OpenAndLoseThousandConnections(SemaphoreSlim closeEvents, Action<CSessionHost> onClosed)
    {
        client.Clock = TimeProvider.System;
        _ = Task.Run(AcceptAndCloseConnections);
        client.SetEventCallback(packet =>
        {
            if (packet.GetID() != Closed)
                return;
            onClosed(packet.SHost);
            closeEvents.Release();
        });

        for (int i = 0; i < 1000; i += 2)
        {
            // The second connection replaces the first one, which may still be connecting.
            OpenConnection(i);
            OpenConnection(i + 1);
            bool haveBothClosed = closeEvents.Wait(MaxWait) && closeEvents.Wait(MaxWait);
            Assert.True(haveBothClosed, $"A close event of connection {i} or {i + 1} is missing.");
        }

        void OpenConnection(int number)
        {
            client.Connect("127.0.0.1", Port);
            client.Send(new CPacket(FirstMessage));
            // The client closes every third connection itself, gracefully or not.
            if (number % 3 == 0)
                client.ShutDown(bAtOnce: number % 2 == 0);
        }

        // The server closes all connections, gracefully or not.
        async Task AcceptAndCloseConnections()
        {
            var random = new Random(6);
            while (true)
            {
                using var socket = await listener.AcceptSocketAsync();
                socket.LingerState = new LingerOption(enable: random.Next(2) == 0, seconds: 0);
            }
        }
    }

    /// <summary>Closes the connection without waiting for messages that are still on the way.</summary>
    private void BreakConnectionAtServer()
    {
        server.Socket.LingerState = new LingerOption(enable: true, seconds: 0);
        server.Dispose();
    }

    private void AcceptConnection() =>
        server = new NetworkStream(listener.AcceptSocket(), ownsSocket: true) { ReadTimeout = MaxWait };

    /// <summary>Waits for the next event or message of the client.</summary>
    private CPacket NextEvent() =>
        events.TryTake(out var packet, MaxWait) ? packet : throw new TimeoutException("No event came.");

    /// <summary>Waits until the client has set its timer to a number of milliseconds.</summary>
    private void WaitUntilTimerIsSetTo(long milliseconds)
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
