using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>A field on which all fight together; its boss pays those who have done their share.</summary>
[RulesFor(KQ_StageType.subjugate, IsOpenField = true)]
internal sealed class TrialRules : RoomRules
{
    private const KQ_ResourceType Ticket = (KQ_ResourceType)601;
    private const int BossesATicket = 10;

    public override int Places => KQ_Constant.m_iSubjugateMaximum;

    public override bool TakesGuests => true;

    protected override int[] Due => Boss == null && Room.Server.Trials.HasBoss(Room.Key) ? [Trials.BossGroup] : [];

    /// <summary>Without a timetable nobody keeps the gate.</summary>
    public override LoginResult Admit(Arrival arrival) =>
        !Service.Setup.Timetable || (Trials.IsOpen(Service) && Hero.Current(Service, arrival.Account) is { } hero && Suits(hero))
            ? base.Admit(arrival)
            : LoginResult.Over;

    /// <summary>Its time is up, and nobody is paid for it.</summary>
    public void EndBoss()
    {
        foreach (var boss in Room.Fight.Monsters.Values.Where(IsBoss))
            boss.End();
    }

    public override void Struck(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (IsBoss(target))
            Room.Server.Hires.CountHit(Room, attacker, boss: 0);
    }

    public override void Fell(Fighter victim, Fighter? killer)
    {
        // Without a timetable nobody calls bosses, and any counts.
        if (!IsBoss(victim) || !(Room.Server.Trials.HasBoss(Room.Key) || !Service.Setup.Timetable))
            return;
        Earners(victim).ForEach(Reward);
        Room.Server.Trials.EndTurn(Room.Key.World);
    }

    private void Reward(long account)
    {
        float bonus = Hero.Current(Service, account) is { } hero ? Buffs.RateOf(hero, KQ_BuffOptionType.subjugate_reward) : 0;
        CountDeed(account, KQ_MissionConditionType.subjugate_complete);
        float factor = KQ_FormulaData.GetSubjugateDiffcultyByRate(Stage!.a_eDifficulty) * (100 + bonus) / 100;
        Drop(account, ancient_token, 30 * factor);
        Drop(account, Chance.Range(0, 2) == 0 ? ancient_force : ancient_crystal, 15 * factor);
        Drop(account, Prize.DrawHalcon(), 10 * factor);
        if (Chance.Range(0, BossesATicket) == 0)
            Drop(account, Ticket, factor, notable: 1);
    }
}
