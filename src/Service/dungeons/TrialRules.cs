namespace Orvane.Service;

/// <summary>A field on which all fight together; its boss pays those who have done their share.</summary>
[RulesFor(KQ_StageType.subjugate)]
internal sealed class TrialRules : RoomRules
{
    private static readonly BossDrop Spoils = new((KQ_ResourceType)704, 30);

    public override int Places => 15;

    public override void Fell(Fighter victim, Fighter? killer)
    {
        if (IsBoss(victim))
            Earners(victim).ForEach(member => Pay(member, Spoils));
    }
}
