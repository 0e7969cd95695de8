using System.Diagnostics;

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
        var ends = players
            .Select(player =>
                player.Ask(() =>
                    (
                        Room: KQ_SingletonOBJ<KQ_ResMGR>.a_vExisting?.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM),
                        Player: player
                    )
                )
            )
            .Where(end => end.Room is { a_bReady: true })
            .Select(end => (Room: end.Room!, Id: end.Player.Account.a_lSerialNO))
            .ToList();
        stepped.Client.MakeCurrent();

        // The service may not have processed the received messages yet, so wait for its answers in a second step.
        Await((client, room) => room.Received >= client.Sent);
        Await((client, room) => client.Received >= room.Sent);

        void Await(Func<(uint Sent, uint Received), (uint Sent, uint Received), bool> arrived)
        {
            var waited = Stopwatch.StartNew();
            while (
                ends.Count > 0
                && !InService(service =>
                    ends.TrueForAll(end =>
                        service.RoomServer.FlushRoomOf(end.Id) is not { } room
                        || end.Room.Traffic is not { } client
                        || arrived(client, room)
                    )
                )
            )
            {
                if (waited.Elapsed > LongestDelivery)
                    throw new TestFailure("A room's messages do not arrive");
                Thread.Yield();
            }
        }
    }
}
