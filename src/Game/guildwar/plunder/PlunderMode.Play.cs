using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

// What happens during the fight.
internal sealed partial class PlunderMode
{
    // Spawn groups of the opening banners. The stage plays one of them by itself when it opens.
    private const int AttackerOpeningGroup = 12;
    private const int DefenderOpeningGroup = 13;

    /// <summary>
    /// Damage that each attacker has done to the core, by unit id. Also contains disconnected players.
    /// </summary>
    private readonly Dictionary<long, long> m_dicCoreDamage = [];

    /// <summary>True once a report of the player's points has been sent, even if it has failed.</summary>
    private bool m_bHasSentReport;

    public override bool HasOtherPlayers => true;

    public override bool IsPvp => true;

    /// <summary>Returns the spawn group with the opening banner for the player's team.</summary>
    public static int OpeningOf(bool bIsDefender) => bIsDefender ? DefenderOpeningGroup : AttackerOpeningGroup;

    /// <summary>
    /// Returns whether this mode plays a cutscene itself, so that the stage's script must not play it.
    /// </summary>
    public static bool PlaysCutsceneItself(int iCutscene) => iCutscene is AttackerOpeningGroup or DefenderOpeningGroup;

    /// <summary>The defenders are on the same side as the monsters of their territory.</summary>
    public override KQ_RelationType RelationOf(byte btTeam, byte btOwnTeam) =>
        btTeam == (byte)KQ_TeamType.Blue ? KQ_RelationType.enemy : KQ_RelationType.alliance;

    public void OnStart() => Play.DoPlunderCutscene(bStart: true);

    public override void OnHeroPlaced() =>
        Play.a_vGamePanel.OrNull()?.a_vBattlefieldPlayerListCtrl.OrNull()?.OnButtonPlayerList();

    /// <summary>Notes a new intruder, and restores what they did to the core before they lost the connection.</summary>
    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        if (vChar.Exists() && vMSG.m_btTEAM == (byte)KQ_TeamType.Red)
            Play.EntryIntruder(vMSG.m_lUnitID);

        RestoreShare(vChar);
    }

    /// <summary>Notes how much damage an ally has done to the core.</summary>
    public override void ShowContribution(KQ_UnitBase vAlly, int iDamage) =>
        m_dicCoreDamage[vAlly.a_lUnitID] = vAlly.a_lDmgCrystal;

    /// <summary>
    /// Applies the room server's count of the damage that each attacker has done to the current core.
    /// </summary>
    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is not CC_SUBJUGATE_INFO vRecord)
            return;

        foreach (var (lID, iDamage) in vRecord.m_lstUserID.Zip(vRecord.m_iDamage))
        {
            m_dicCoreDamage[lID] = Math.Max(m_dicCoreDamage.GetValueOrDefault(lID), iDamage);
            RestoreShare(Play.FindCHAR(lID));
        }
    }

    public override void OnLeaving(long lUserID) => Play.RemoveIntruder(lUserID);

    public override void OnRoomLost()
    {
        Play.ShowMessage(LostRoomKey, new Callback(Play, nameof(Play.ReShowDisableResultWindow)), bTimer: false);
        Play.Start(Play.Unconnect());
    }

    /// <summary>Tells the room server that the core has been destroyed.</summary>
    public override void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam)
    {
        if (Play.StageRow?.a_vBossID.Contains(vSpawn.a_iID) == true)
            Play.RoomSession?.SendCS_TERRITORYEND_REQ(vMonster.a_iID);
    }

    /// <summary>
    /// Takes a player out of the plunder who has neither attacked nor used the controls for some time.
    /// </summary>
    public override void UpdateIdlePlayers()
    {
        float? fLimit = Plunder.FindValue(PlunderCampingKickoutTime);
        var vHero = Play.a_vMainChar.OrNull();
        if (fLimit == null || vHero == null)
            return;

        // a_fNOTATTACKTIME contains how many seconds the player may still do nothing.
        bool bIsActive = vHero.a_vActiveSkill != null || Play.UserInputCheck();
        if (bIsActive)
            vHero.a_fNOTATTACKTIME = fLimit.Value;
        else
            vHero.a_fNOTATTACKTIME -= Time.Delta;

        bool bHasTimeLeft = vHero.a_fNOTATTACKTIME >= 0;
        if (bHasTimeLeft)
            return;

        // Start the time again, so that the message does not appear in every frame.
        vHero.a_fNOTATTACKTIME = fLimit.Value;
        Play.ShowMessage(
            "text_key_ui_ban_txt",
            new Callback(Play, nameof(Play.OpenGuildTerritory), Type),
            bTimer: true
        );
    }

    /// <summary>Reports the player's points at the end of the plunder.</summary>
    public override IEnumerator SubmitEarnings(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish)
    {
        // A failed report is sent again, but the points must be added only once.
        var vChar = Play.a_vMainChar.OrNull();
        bool bIsFirstReport = !m_bHasSentReport;
        if (bIsFirstReport && vChar != null)
            AddFinalPoints(vChar, vHero);

        m_bHasSentReport = true;

        // Only the attackers, who are the red team, can win by destroying the core. The service ignores all points in
        // this report, because it has counted them itself.
        return Account.DoAPI_GUILD_PLUNDER_RESULT(
            bSuccess: bWon && Play.OwnTeam == KQ_TeamType.Red,
            vHero.a_lTerritoryPoint,
            lPlunderPoint: 0,
            vHero.a_lBattlePoint,
            onFinish
        );
    }

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        vWindow.ResetPlayerPoint();
        vWindow.AddMeterialITEM();
    }

    /// <summary>
    /// Raises the damage of all fighters when the core has been standing for some minutes: first "fury", later
    /// "frenzy". If the core is destroyed, first shows how long it takes until it is back.
    /// </summary>
    /// <param name="iSecond">
    /// Seconds that the core has been standing. Negative while it is destroyed: at -30, it is back in 30 seconds.
    /// </param>
    public static IEnumerator RaiseDamage(KQ_PlayUI vStage, int iSecond)
    {
        var vLabel = vStage.a_vGamePanel.OrNull()?.a_vPlunderBuff.OrNull();
        vLabel?.Owner.SetActive(true);
        bool bIsDestroyed = iSecond < 0;
        if (bIsDestroyed)
            yield return ShowSecondsUntilCoreReturns(vLabel, -iSecond);

        vLabel?.Text = "";
        int iCoreAge = bIsDestroyed ? 0 : iSecond;
        foreach (var vRaise in DamageRaises)
        {
            // Without these settings, the damage does not rise any more.
            float? fStart = Plunder.FindValue(vRaise.StartSecond);
            float? fDamageRate = Plunder.FindValue(vRaise.DamageRate);
            if (fStart == null || fDamageRate == null)
                yield break;

            int iStart = (int)fStart;
            if (iCoreAge < iStart)
            {
                yield return WaitAlsoInPause(iStart - iCoreAge);
                iCoreAge = iStart;
            }

            BeginRaise(vStage, vRaise, fDamageRate.Value);
            vStage.ResetFormatKEY(vLabel, vRaise.LabelKey);
        }
    }

    /// <summary>Raises the damage of all fighters, and announces that in large letters.</summary>
    private static void BeginRaise(KQ_PlayUI vStage, DamageRaise vRaise, float fDamageRate)
    {
        vStage.m_fDR = fDamageRate;
        if (vStage.a_bOBJReady)
            vStage.ShowBanner(vRaise.Banner);
    }

    /// <summary>Counts down until the core is back. Three seconds are counted as 2, 1, 0.</summary>
    private static IEnumerator ShowSecondsUntilCoreReturns(Label? vLabel, int iSeconds)
    {
        int iShown = iSeconds;
        float fLeft = iSeconds;
        while (iShown > 0)
        {
            int iLeft = Math.Max(0, (int)fLeft);
            if (iLeft < iShown)
            {
                iShown = iLeft;
                vLabel?.SetNumbers("text_key_plunder_crystal_respawn", iShown);
            }

            yield return null;
            fLeft -= Time.UnscaledDelta;
        }
    }

    /// <summary>
    /// Waits until less than a second is left. A pause of this client does not stop the time, because the other players
    /// go on.
    /// </summary>
    private static IEnumerator WaitAlsoInPause(int iSeconds)
    {
        for (float fLeft = iSeconds; fLeft >= 1; fLeft -= Time.UnscaledDelta)
            yield return null;
    }

    private static DamageRaise[] DamageRaises =>
        [
            new(DamageRateWaiting300, DamageRate150, Plunder.FuryBanner, "text_key_ui_guildwar_01"),
            new(DamageRateWaiting600, DamageRate200, Plunder.FrenzyBanner, "text_key_ui_guildwar_02"),
        ];

    /// <summary>Shows how much of the core's health a player has destroyed in all.</summary>
    private void RestoreShare(KQ_CharacterCtrl? vChar)
    {
        int iCoreHealth = Play.a_vGamePanel.OrNull()?.a_iRaidBossHP ?? 0;
        if (!vChar.Exists() || iCoreHealth <= 0)
            return;

        vChar.a_lDmgCrystal = m_dicCoreDamage.GetValueOrDefault(vChar.m_lUnitID);
        vChar.a_fPlunderContribution = (float)vChar.a_lDmgCrystal / iCoreHealth;
    }

    /// <summary>Adds the player's points that are not in the hero's record yet.</summary>
    private void AddFinalPoints(KQ_CharacterCtrl vChar, KQ_CharacterDB vHero)
    {
        if (Play.OwnTeam == KQ_TeamType.Red)
            AddAttackerPoints(vChar, vHero);

        // With "isFinish", the stage forgets the points that it returns, so that they are not paid twice.
        if (Play.OwnTeam == KQ_TeamType.Blue)
            vHero.AddBattlePoint(Play.GetBattlePoint(isFinish: true));
    }

    /// <summary>
    /// Adds the points for what an attacker has hit. Battle points count in the ranking of the guild's members, and
    /// plunder points can be exchanged for keys.
    /// </summary>
    private static void AddAttackerPoints(KQ_CharacterCtrl vChar, KQ_CharacterDB vHero)
    {
        bool bHasHitAnything = vChar.a_isHITOBJ;
        if (bHasHitAnything)
            vHero.AddPlunderPoint(PointsFor(DailyPlunderAttackPoint));

        bool bHasHitCore = vChar.a_isCrystalHit;
        if (!bHasHitCore)
            return;

        // Despite its name, this value is for hits on the core.
        vHero.AddBattlePoint(PointsFor(DefenderHitBattlePoint));
        float fShareOfCoreHealth = vChar.a_fPlunderContribution;
        float fRequiredShare = Plunder.FindValue(ContributionCutline) ?? 0;
        if (fShareOfCoreHealth >= fRequiredShare)
            vHero.AddPlunderPoint(PointsFor(DailyPlunderObjectAttackPoint));
    }

    private static long PointsFor(KQ_GuildTerritoryBasicType eAction) => (long)(Plunder.FindValue(eAction) ?? 0);

    /// <summary>A moment from which all fighters do more damage.</summary>
    /// <param name="StartSecond">Setting with the seconds after which it begins, counted from the core's
    /// appearance.</param>
    /// <param name="DamageRate">Setting with the factor by which damage is multiplied.</param>
    private sealed record DamageRaise(
        KQ_GuildTerritoryBasicType StartSecond,
        KQ_GuildTerritoryBasicType DamageRate,
        string Banner,
        string LabelKey
    );
}
