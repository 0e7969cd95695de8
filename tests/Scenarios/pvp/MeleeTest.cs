using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Base class of tests in the melee and the free fight. The melee is always open, except around a free fight. Free
/// fights take place every hour from :30 to :40. The clock starts at 10:10.
/// </summary>
/// <param name="hasResidents">True to add simulated players, who can be opponents in the arena.</param>
public abstract class MeleeTest(bool hasResidents = false) : IDisposable
{
    protected Scenario Scenario { get; } = new(setup: new ServiceSetup { Timetable = true, Residents = hasResidents });

    public void Dispose()
    {
        GC.SuppressFinalize(this);
        Scenario.Dispose();
    }

    /// <summary>Returns a player's hero as another player sees it, or null if it is not there.</summary>
    protected static KQ_CharacterCtrl? FindHero(Player owner, Player viewer) =>
        viewer.Stage.FindCHAR(owner.Account.a_lSerialNO);

    /// <summary>Reports a hit to the room, as a weapon would.</summary>
    /// <param name="strength">Strength of the attack. In a free fight, a stronger one brings more points.</param>
    protected static void Hit(KQ_UnitBase attacker, KQ_UnitBase target, int damage, float strength = 1) =>
        target.SendCS_DEFEND_REQ(
            KQ_DefendAction.Damage,
            (byte)attacker.m_eUnitTYPE,
            attacker.m_lUnitID,
            damage,
            attacker.m_btTEAM,
            DamageType: null,
            DamageValue: null,
            strength,
            bSendNOW: false
        );

    /// <summary>Reports a hit to the room that takes the target's full health.</summary>
    protected static void HitDeadly(KQ_UnitBase attacker, KQ_UnitBase target) => Hit(attacker, target, target.a_iMaxHP);

    /// <summary>Returns the points that the player can exchange for rewards, as the service has stored them.</summary>
    protected int LoadMeleePoints(Player player)
    {
        long account = player.Account.a_lSerialNO;
        return Scenario.InService(service => MercenaryRecord.Load(Hero.FindCurrent(service, account)!).MeleePoints);
    }

    /// <summary>
    /// Enters the stage directly, and sets the hero's league range, which the menu would normally do. Automatic play is
    /// off, so that the hero stands still.
    /// </summary>
    /// <param name="tickets">Number of tickets to bet on buff cards.</param>
    protected Player Enter(
        int stage,
        string nickname,
        byte slot = 0,
        int tickets = 0,
        Action<Hero, Ledger>? prepare = null
    )
    {
        var player = Scenario.StartHero(level: 30, nickname: nickname, slot: slot, prepare: (hero, ledger) =>
        {
            prepare?.Invoke(hero, ledger);
            ledger.Grant(KQ_ResourceType.free_fight_buff_ticket, tickets);
            ledger.Grant(KQ_ResourceType.odin, 20);
        });
        var hero = player.Account.GetCharacterDB()!;
        hero.a_eMeleeLeagueMin = KQ_ArenaLeagueType.Bronze;
        hero.a_eMeleeLeagueMax = KQ_ArenaLeagueType.Silver;
        player.StopAutoPlay().EnterStage(stage);
        player.WaitInFight(() => player.CanTap("pause"));
        return player;
    }
}
