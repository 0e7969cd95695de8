using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

/// <summary>What a defender has done to one intruder.</summary>
public sealed class KQ_PlunderIntruderFlag
{
    public bool m_isIntruderHit,
        m_isIntruderKill;

    public long Points =>
        (m_isIntruderHit ? (long)(Plunder.Value(IntruderHitBattlePoint) ?? 0) : 0)
        + (m_isIntruderKill ? (long)(Plunder.Value(IntruderKillBattlePoint) ?? 0) : 0);
}

// A plunder in play. The points counted here are only shown: the room counts its own.
public partial class KQ_PlayUI
{
    private readonly Dictionary<long, KQ_PlunderIntruderFlag> m_dicPlunderIntruderFlag = [];
    private Coroutine? m_vDamageRateRoutine,
        m_vRoutineMyGuildCore;

    /// <summary>The guild's points and the battle points of the periods that a fall of the core has closed.</summary>
    [NotContent]
    public Vector2 a_vPlunderPointData { get; set; }

    internal KQ_TeamType OwnTeam => (KQ_TeamType?)m_vMainChar.OrNull()?.a_vTeam ?? KQ_TeamType.None;

    public virtual void DoPlunderCutscene(bool bStart)
    {
        if (Mode is not PlunderMode)
            return;

        var bDefends = OwnTeam == KQ_TeamType.Blue;
        a_iRevivalLimitCount = bDefends ? NoRevivalLimit : 0;
        foreach (var vSpawn in bStart ? Pick(PlunderMode.OpeningOf(bDefends)) : [])
            ExecCutscene(vSpawn, PositionOf(m_vMainChar));
    }

    public virtual void EntryIntruder(long lAccNo) => m_dicPlunderIntruderFlag.TryAdd(lAccNo, new());

    /// <summary>A kill counts only after a hit.</summary>
    public virtual void UpdateIntruder(long lAccNo, bool IntruderHIT, bool IntruderKILL)
    {
        if (!m_dicPlunderIntruderFlag.TryGetValue(lAccNo, out var vFlag))
            return;

        vFlag.m_isIntruderHit |= IntruderHIT;
        vFlag.m_isIntruderKill |= vFlag.m_isIntruderHit && IntruderKILL;
    }

    public virtual void RemoveIntruder(long lAccNo)
    {
        if (Hero is { } vHero && m_dicPlunderIntruderFlag.Remove(lAccNo, out var vFlag))
            vHero.AddBattlePoint(vFlag.Points);
    }

    /// <summary>What the intruders who are still here have earned a defender.</summary>
    public virtual long GetBattlePoint(bool isFinish)
    {
        var lPoints = m_dicPlunderIntruderFlag.Values.Sum(vFlag => vFlag.Points);
        if (isFinish)
            m_dicPlunderIntruderFlag.Clear();

        return lPoints;
    }

    /// <summary>The battle points of the running period that are not in the hero's record yet.</summary>
    public long GetUnreportedPoint(bool isFinish) =>
        OwnTeam switch
        {
            KQ_TeamType.Red when m_vMainChar!.a_isCrystalHit => (long)(Plunder.Value(DefenderHitBattlePoint) ?? 0),
            KQ_TeamType.Blue => GetBattlePoint(isFinish),
            _ => 0,
        };

    /// <param name="iGenSecond">How long the core of this room has stood; below 0, how long until it is back.</param>
    public void PlunderBuffTimer(int iGenSecond)
    {
        m_vDamageRateRoutine?.Stop();
        m_fDR = 1;
        m_vDamageRateRoutine = Start(PlunderMode.Enrage(this, iGenSecond));
    }

    /// <summary>The board's timer is always that of the own side's core, wherever the player fights.</summary>
    public void AllyGuildCoreTimer(int iSecond)
    {
        m_vRoutineMyGuildCore?.Stop();
        m_vRoutineMyGuildCore = Start(Plunder.Count(iSecond, iNow => a_vGamePanel.OrNull()?.ResetCoreTimer(iNow)));
    }

    /// <summary>Ends a plunder that has outlasted its hours.</summary>
    public void OnPlunderSettleTime()
    {
        if (
            Mode is not PlunderMode
            || KQ_AccountCtrl.a_eWarState == KQ_GuildWarState.Plunder
            || !m_bRealTimePlunderFlag
        )
        {
            return;
        }

        m_bCannotUseNetOnExitMission = true;
        Start(KQ_ResMGR.a_inst.a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));
        RemoveUNITs(KQ_RelationType.enemy, 0, bExceptRelationNone: true);
        if (CreateWaitingPopup().OrNull() is { } vPopup)
        {
            // Nothing else may replace or close it: it is the only way out.
            m_vChannelWaitingCTRL = null;
            vPopup.ResetData(
                "text_key_format_plunder_end_waitting",
                [new Callback(this, nameof(OnOpenGuildTerritory))],
                KQ_ChannelWaitingCtrl.KQ_Button.OK
            );
        }

        m_bRealTimePlunderFlag = false;
    }

    public void OnOpenGuildTerritory() => OpenGuildTerritory(a_eStageType);

    /// <summary>Ends an attacker's battle, and raises anybody else where he lies.</summary>
    public void PlunderDeath()
    {
        if (Mode is not PlunderMode || Hero is not { } vHero)
            return;

        if (OwnTeam == KQ_TeamType.Red)
        {
            Start(
                Account.DoAPI_GUILD_PLUNDER_RESULT(
                    false,
                    0,
                    vHero.a_lPlunderPoint,
                    vHero.a_lBattlePoint,
                    new Callback(this, nameof(OnOpenGuildTerritory))
                )
            );
        }
        else
        {
            m_vMainChar!.OnRevival(false, m_vMainChar.Owner.LocalPosition, m_vMainChar.Owner.Euler, m_vMainChar);
        }
    }
}
