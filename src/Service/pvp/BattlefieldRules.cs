namespace Orvane.Service;

/// <summary>Two teams pull at one boss.</summary>
[RulesFor(KQ_StageType.battlefield)]
internal sealed class BattlefieldRules : RoomRules
{
    private TimeSpan openedAt;

    public override bool HasSides => true;

    /// <summary>In seconds. The furies count from it.</summary>
    public int Age => (int)(Service.Clock.Elapsed - openedAt).TotalSeconds;

    public override void Opened() => openedAt = Service.Clock.Elapsed;

    public override byte TeamOf(Arrival arrival) => Room.SizeOfTeam(Rivals) < Room.SizeOfTeam(Heroes) ? Rivals : Heroes;

    public override bool IsTugOfWar(int spawnId) => spawnId != 0 && Stage!.a_vBossID.Contains(spawnId);
}
