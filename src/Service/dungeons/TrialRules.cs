using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service;

/// <summary>The rooms of the Trial of Valour: open fields where all players fight the boss together.</summary>
[RulesFor(KQ_StageType.subjugate, IsOpenField = true)]
internal sealed class TrialRules : RoomRules
{
    /// <summary>One of so many bosses drops a ticket for a player.</summary>
    private const int BossesPerTicket = 10;

    // What a boss of the lowest difficulty drops for a player.
    private const int TokensOfBoss = 30;
    private const int AncientResourcesOfBoss = 15;
    private const int HalconsOfBoss = 10;
    private const int TicketsOfBoss = 1;

    public override int MaxPlayers => KQ_Constant.m_iSubjugateMaximum;

    public override bool AllowsInvitations => true;

    /// <summary>True while a player who has hit the boss is still in the room.</summary>
    public bool IsBossFought => LivingBoss?.DamageByAttacker.Keys.Any(Room.IsInParty) == true;

    protected override int[] DueSpawnGroups =>
        LivingBoss == null && Room.Server.Trials.HasBoss(Room.Key) ? [Trials.BossGroup] : [];

    /// <summary>If the service runs without a timetable, everybody can enter at any time.</summary>
    public override LoginResult CheckEntry(RoomJoinRequest joinRequest)
    {
        if (!Service.Setup.Timetable)
            return base.CheckEntry(joinRequest);

        var hero = Hero.FindCurrent(Service, joinRequest.Account);
        bool mayEnter = Trials.IsOpen(Service) && hero != null && CanHeroEnter(hero);
        return mayEnter ? base.CheckEntry(joinRequest) : LoginResult.Over;
    }

    /// <summary>Removes the boss when its time is up. Nobody is rewarded.</summary>
    public void RemoveBoss()
    {
        foreach (var boss in Room.Fight.Monsters.Values.Where(IsBoss))
            boss.Kill();
    }

    public override void OnHit(Fighter target, Fighter? attacker, CS_DEFEND_REQ hit)
    {
        if (IsBoss(target))
            Room.Server.Hires.CountHit(Room, attacker, bossIndex: 0);
    }

    public override void OnKilled(Fighter victim, Fighter? killer)
    {
        // Without a timetable, no room is chosen for the boss, and every boss brings a reward.
        bool isExpectedHere = !Service.Setup.Timetable || Room.Server.Trials.HasBoss(Room.Key);
        if (!IsBoss(victim) || !isExpectedHere)
            return;

        foreach (long account in GetRewardedPlayers(victim))
            StoreDrops(account);
        Room.Server.Trials.EndBoss(Room.Key.World);
    }

    /// <summary>
    /// Stores what a defeated boss drops for a player, until they collect it, and counts the victory for their
    /// missions. Higher difficulties and a buff bring more.
    /// </summary>
    private void StoreDrops(long account)
    {
        var hero = Hero.FindCurrent(Service, account);
        float bonusPercent = hero == null ? 0 : Buffs.GetBonusPercent(hero, KQ_BuffOptionType.subjugate_reward);
        CountForMissions(account, KQ_MissionConditionType.subjugate_complete);

        float factor = KQ_FormulaData.GetSubjugateDiffcultyByRate(Stage!.a_eDifficulty) * (100 + bonusPercent) / 100;
        AddDrop(account, ancient_token, TokensOfBoss * factor);
        var ancientResource = LocalRandom.Range(0, 2) == 0 ? ancient_force : ancient_crystal;
        AddDrop(account, ancientResource, AncientResourcesOfBoss * factor);
        AddDrop(account, Prize.DrawHalcon(), HalconsOfBoss * factor);

        // Players need these tickets to reinforce their items.
        bool dropsTicket = LocalRandom.Range(0, BossesPerTicket) == 0;
        if (dropsTicket)
            AddDrop(account, ticket_C, TicketsOfBoss * factor, isNotable: true);
    }
}
