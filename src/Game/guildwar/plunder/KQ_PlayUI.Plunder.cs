using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

/// <summary>Notes how a defender has fought against one intruder.</summary>
public sealed class KQ_PlunderIntruderFlag
{
    public bool m_isIntruderHit;
    public bool m_isIntruderKill;

    /// <summary>Battle points that the defender earns for this intruder.</summary>
    public long Points
    {
        get
        {
            long lPoints = 0;
            if (m_isIntruderHit)
                lPoints += (long)(Plunder.FindValue(IntruderHitBattlePoint) ?? 0);
            if (m_isIntruderKill)
                lPoints += (long)(Plunder.FindValue(IntruderKillBattlePoint) ?? 0);

            return lPoints;
        }
    }
}

// The stage of a plunder. The points here are only for display, because the room server counts points itself.
public partial class KQ_PlayUI
{
    /// <summary>Intruders who are in the room, by unit id.</summary>
    private readonly Dictionary<long, KQ_PlunderIntruderFlag> m_dicPlunderIntruderFlag = [];
    private Coroutine? m_vDamageRateRoutine,
        m_vRoutineMyGuildCore;

    /// <summary>
    /// Points that have already been reported in this plunder, because a core has been destroyed. X: points for the
    /// guild, Y: the player's battle points.
    /// </summary>
    [NotContent]
    public Vector2 a_vPlunderPointData { get; set; }

    /// <summary>The player's team: Red attacks the core, Blue defends it.</summary>
    internal KQ_TeamType OwnTeam => (KQ_TeamType?)m_vMainChar.OrNull()?.a_vTeam ?? KQ_TeamType.None;

    /// <summary>
    /// Sets whether the hero can be revived in the plunder. At its start, also shows the banner for the player's team.
    /// </summary>
    public virtual void DoPlunderCutscene(bool bStart)
    {
        if (Mode is not PlunderMode)
            return;

        bool bIsDefender = OwnTeam == KQ_TeamType.Blue;
        a_iRevivalLimitCount = bIsDefender ? NoRevivalLimit : 0;
        if (bStart)
            ShowOpeningBanner(bIsDefender);
    }

    private void ShowOpeningBanner(bool bIsDefender)
    {
        // The banner is a cutscene, and the level lists its cutscenes among the spawns.
        foreach (var vSpawn in PickSpawns(PlunderMode.OpeningOf(bIsDefender)))
            ExecCutscene(vSpawn, PositionOf(m_vMainChar));
    }

    /// <summary>Notes that an intruder has entered the room.</summary>
    public virtual void EntryIntruder(long lAccNo) => m_dicPlunderIntruderFlag.TryAdd(lAccNo, new());

    /// <summary>
    /// Notes that the player has hit or killed an intruder. A kill only counts if the player has hit them.
    /// </summary>
    public virtual void UpdateIntruder(long lAccNo, bool IntruderHIT, bool IntruderKILL)
    {
        if (!m_dicPlunderIntruderFlag.TryGetValue(lAccNo, out var vFlag))
            return;

        if (IntruderHIT)
            vFlag.m_isIntruderHit = true;
        if (IntruderKILL && vFlag.m_isIntruderHit)
            vFlag.m_isIntruderKill = true;
    }

    /// <summary>Gives the player the battle points for an intruder who leaves the room.</summary>
    public virtual void RemoveIntruder(long lAccNo)
    {
        var vHero = Hero;
        if (vHero == null)
            return;

        bool bWasInRoom = m_dicPlunderIntruderFlag.Remove(lAccNo, out var vFlag);
        if (bWasInRoom)
            vHero.AddBattlePoint(vFlag!.Points);
    }

    /// <summary>
    /// Returns the battle points that a defender has earned for the intruders who are still in the room.
    /// </summary>
    /// <param name="isFinish">Whether to forget these intruders, because their points are being paid.</param>
    public virtual long GetBattlePoint(bool isFinish)
    {
        var lPoints = m_dicPlunderIntruderFlag.Values.Sum(vFlag => vFlag.Points);
        if (isFinish)
            m_dicPlunderIntruderFlag.Clear();

        return lPoints;
    }

    /// <summary>
    /// Returns the battle points that the player has earned since the core appeared, and that are not in the hero's
    /// record yet.
    /// </summary>
    /// <param name="isFinish">Whether to forget the points of a defender, because they are being paid.</param>
    public long GetUnreportedPoint(bool isFinish) =>
        OwnTeam switch
        {
            KQ_TeamType.Red when m_vMainChar!.a_isCrystalHit => (long)(Plunder.FindValue(DefenderHitBattlePoint) ?? 0),
            KQ_TeamType.Blue => GetBattlePoint(isFinish),
            _ => 0,
        };

    /// <summary>Starts to raise the damage of all players over time, so that a core does not stand forever.</summary>
    /// <param name="iGenSecond">
    /// Seconds that the core of this room has been standing. Negative while it is destroyed: at -30, it is back in 30
    /// seconds.
    /// </param>
    public void PlunderBuffTimer(int iGenSecond)
    {
        m_vDamageRateRoutine?.Stop();
        m_fDR = 1;
        m_vDamageRateRoutine = Start(PlunderMode.RaiseDamage(this, iGenSecond));
    }

    /// <summary>
    /// Shows on the scoreboard how long the core of the player's own side has been standing, even while the player
    /// attacks another side.
    /// </summary>
    public void AllyGuildCoreTimer(int iSecond)
    {
        m_vRoutineMyGuildCore?.Stop();
        m_vRoutineMyGuildCore = Start(
            Plunder.CountSeconds(iSecond, iNow => a_vGamePanel.OrNull()?.ResetCoreTimer(iNow))
        );
    }

    /// <summary>
    /// Ends the player's plunder when its hours are over: a countdown leads back to the guild's battles.
    /// </summary>
    public void OnPlunderSettleTime()
    {
        bool bIsOver = Mode is PlunderMode && KQ_AccountCtrl.a_eWarState != KQ_GuildWarState.Plunder;
        if (!bIsOver || IsPlunderDecided)
            return;

        m_bRealTimePlunderFlag = false;
        HasLeftRoom = true;
        Start(KQ_ResMGR.a_inst.a_vNetworkCtrl.Close(GROUP_TYPE.GAME_ROOM));
        RemoveUNITs(KQ_RelationType.enemy, iGroupID: 0, bExceptRelationNone: true);
        CountDownToGuildScreen();
    }

    /// <summary>
    /// Shows a countdown that leads back to the guild's battles. Its popup is the player's only way out of the stage.
    /// </summary>
    private void CountDownToGuildScreen()
    {
        if (CreateWaitingPopup().OrNull() is not { } vPopup)
            return;

        // CreateWaitingPopup closes the popup in this field. This one must stay open, even if the player starts another
        // countdown with "leave".
        m_vChannelWaitingCTRL = null;
        vPopup.ResetData(
            "text_key_format_plunder_end_waitting",
            [new Callback(this, nameof(OnOpenGuildTerritory))],
            KQ_ChannelWaitingCtrl.KQ_Button.OK
        );
    }

    public void OnOpenGuildTerritory() => OpenGuildTerritory(a_eStageType);

    /// <summary>
    /// Handles the death of the player's hero. An attacker's plunder ends, and a defender is revived at the same place.
    /// </summary>
    public void PlunderDeath()
    {
        var vHero = m_vMainChar.OrNull();
        var vHeroRecord = vHero?.a_vCharacterDB;
        if (Mode is not PlunderMode || vHero == null || vHeroRecord == null)
            return;

        bool bIsAttacker = OwnTeam == KQ_TeamType.Red;
        if (!bIsAttacker)
        {
            // The hero cannot be hurt for a moment after the revival.
            vHero.OnRevival(isPay: false, vHero.Owner.LocalPosition, vHero.Owner.Euler, vCharCtrl: vHero);
            return;
        }

        Start(
            Account.DoAPI_GUILD_PLUNDER_RESULT(
                bSuccess: false,
                lTerritoryPoint: 0,
                vHeroRecord.a_lPlunderPoint,
                vHeroRecord.a_lBattlePoint,
                onFinish: new Callback(this, nameof(OnOpenGuildTerritory))
            )
        );
    }
}
