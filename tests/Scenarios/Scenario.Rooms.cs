using System.Diagnostics;
using Orvane.Service;

namespace Orvane.Scenarios;

public sealed partial class Scenario
{
    private static readonly TimeSpan LongestDelivery = TimeSpan.FromSeconds(30);

    /// <summary>
    /// Breaks one of the player's connections to the service. The game notices it and connects again by itself.
    /// </summary>
    public void Disconnect(Player player, GROUP_TYPE session = GROUP_TYPE.GAME_ROOM) =>
        Service.RoomServer.Disconnect(player.Account.a_lSerialNO, session);

    // Waits until the game rooms have received and answered the messages of a frame. This is necessary even in real
    // time, because test frames are so short that they would flood the rooms.
    private void AwaitRooms(Player stepped)
    {
        var connections = players
            .Select(player =>
                player.InGame(() =>
                    (
                        Room: KQ_SingletonOBJ<KQ_ResMGR>.a_vExisting?.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM),
                        Player: player
                    )
                )
            )
            .Where(connection => connection.Room is { a_bReady: true })
            .Select(connection => (Room: connection.Room!, Account: connection.Player.Account.a_lSerialNO))
            .ToList();
        stepped.Client.MakeCurrent();
        if (connections.Count == 0)
            return;

        // The service may not have processed the received messages yet, so wait for its replies in a second step.
        Await((client, room) => room.Received >= client.Sent);
        Await((client, room) => client.Received >= room.Sent);

        void Await(Func<(uint Sent, uint Received), (uint Sent, uint Received), bool> hasArrived)
        {
            var waited = Stopwatch.StartNew();
            while (!InService(HaveAllArrived))
            {
                if (waited.Elapsed > LongestDelivery)
                    throw new TestFailure("A room's messages do not arrive");
                Thread.Yield();
            }

            // A connection that has ended counts as well, because nothing more can arrive.
            bool HaveAllArrived(LocalService service) =>
                connections.TrueForAll(connection =>
                    service.RoomServer.FlushRoomOf(connection.Account) is not { } room
                    || connection.Room.Traffic is not { } client
                    || hasArrived(client, room)
                );
        }
    }
}
