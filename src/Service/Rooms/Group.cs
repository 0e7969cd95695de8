namespace Orvane.Service;

/// <summary>Names a group. Its id on the wire is the channel, from 1, or the guild's number; only game rooms have a map.</summary>
internal readonly record struct GroupKey(int World, GROUP_TYPE Type, int Map, int Id);

/// <summary>A town channel, stage room, chat channel or guild chat. It exists while somebody is in it.</summary>
internal sealed class Group(GroupKey key, ServiceClock clock)
{
    public const int HighestChannel = 99999;

    private const int RoomCapacity = 30;
    private const int ChatCapacity = 200;

    private readonly List<ClockTimer> timers = [];

    public GroupKey Key => key;

    public List<Member> Members { get; } = [];

    public SharedObjects Objects { get; } = new();

    public List<Challenge> Challenges { get; } = [];

    public bool IsFull =>
        key.Type != GROUP_TYPE.CHAT_GUILD && Members.Count >= (key.Type == GROUP_TYPE.GAME_ROOM ? RoomCapacity : ChatCapacity);

    public int SizeOfTeam(byte team) => Members.Count(member => member.Team == team);

    /// <summary>Runs work after a time on the service's clock, unless the group is gone by then.</summary>
    public ClockTimer After(TimeSpan delay, Action work)
    {
        timers.RemoveAll(timer => !timer.IsWaiting);
        timers.Add(clock.After(delay, work));
        return timers[^1];
    }

    public void CancelTimers() => timers.ForEach(timer => timer.Cancel());

    /// <summary>To everyone, or to the one member whom a positive target names.</summary>
    public void Send(CPacket packet, long target = 0)
    {
        foreach (var member in Members)
        {
            if (target <= 0 || member.Account == target)
                member.Connection.SendSoon(packet);
        }
    }
}
