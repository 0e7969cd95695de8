namespace Orvane.Service;

/// <summary>Two teams pull at one boss.</summary>
[RulesFor(KQ_StageType.battlefield)]
internal sealed class BattlefieldRules : RoomRules
{
    public override bool HasSides => true;

    public override byte TeamOf(Arrival arrival) => Room.SizeOfTeam(Rivals) < Room.SizeOfTeam(Heroes) ? Rivals : Heroes;

    public override bool IsTugOfWar(int spawnId) => spawnId != 0 && Stage!.a_vBossID.Contains(spawnId);
}
