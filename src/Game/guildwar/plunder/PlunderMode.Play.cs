using static Orvane.Game.KQ_GuildTerritoryBasicType;

namespace Orvane.Game;

internal sealed partial class PlunderMode
{
    // The stage plays one of these by itself when it opens.
    private const int AttackerOpeningGroup = 12;
    private const int DefenderOpeningGroup = 13;

    // By id, also of raiders who are away.
    private readonly Dictionary<long, long> m_dicDoneToCore = [];

    private bool m_bPointsBanked;

    public override bool HasOtherPlayers => true;

    public override bool IsPvp => true;

    public static int OpeningOf(bool bDefends) => bDefends ? DefenderOpeningGroup : AttackerOpeningGroup;

    /// <summary>The level's script leaves this cutscene to the mode.</summary>
    public static bool Directs(int iCutscene) => iCutscene is AttackerOpeningGroup or DefenderOpeningGroup;

    /// <summary>The defenders stand with the monsters of their land.</summary>
    public override KQ_RelationType RelationOf(byte btTeam, byte btOwnTeam) =>
        btTeam == (byte)KQ_TeamType.Blue ? KQ_RelationType.enemy : KQ_RelationType.alliance;

    public void OnStart() => Play.DoPlunderCutscene(true);

    public override void OnHeroPlaced() =>
        Play.a_vGamePanel.OrNull()?.a_vBattlefieldPlayerListCtrl.OrNull()?.OnButtonPlayerList();

    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        if (vChar.Exists() && vMSG.m_btTEAM == (byte)KQ_TeamType.Red)
            Play.EntryIntruder(vMSG.m_lUnitID);

        RestoreShare(vChar);
    }

    public override void ShowContribution(KQ_UnitBase vAlly, int iDamage) =>
        m_dicDoneToCore[vAlly.a_lUnitID] = vAlly.a_lDmgCrystal;

    /// <summary>The room's count of what each raider has done to the core that stands.</summary>
    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        if (vMSG is not CC_SUBJUGATE_INFO vShares)
            return;

        foreach (var (lID, iDamage) in vShares.m_lstUserID.Zip(vShares.m_iDamage))
        {
            m_dicDoneToCore[lID] = Math.Max(m_dicDoneToCore.GetValueOrDefault(lID), iDamage);
            RestoreShare(Play.FindCHAR(lID));
        }
    }

    public override void OnLeaving(long lUserID) => Play.RemoveIntruder(lUserID);

    public override void OnRoomLost()
    {
        Play.ShowMessage(LostRoomKey, new Callback(Play, nameof(Play.ReShowDisableResultWindow)), bTimer: false);
        Play.Start(Play.Unconnect());
    }

    public override void OnMonsterKill(KQ_UnitBase vMonster, KQ_SpawnData vSpawn, byte btTeam)
    {
        if (Play.Row?.a_vBossID.Contains(vSpawn.a_iID) == true)
            Play.RoomSession?.SendCS_TERRITORYEND_REQ(vMonster.a_iID);
    }

    /// <summary>Leads away who does nothing for long.</summary>
    public override void UpdateIdlePlayers()
    {
        if (Plunder.Value(PlunderCampingKickoutTime) is not { } fLimit || Play.a_vMainChar.OrNull() is not { } vHero)
            return;

        var bBusy = vHero.a_vActiveSkill != null || Play.UserInputCheck();
        vHero.a_fNOTATTACKTIME = bBusy ? fLimit : vHero.a_fNOTATTACKTIME - Time.Delta;
        if (vHero.a_fNOTATTACKTIME < 0)
        {
            vHero.a_fNOTATTACKTIME = fLimit;
            Play.ShowMessage(
                "text_key_ui_ban_txt",
                new Callback(Play, nameof(Play.OpenGuildTerritory), Type),
                bTimer: true
            );
        }
    }

    public override IEnumerator SubmitEarnings(KQ_StageData vRow, KQ_CharacterDB vHero, bool bWon, Callback? onFinish)
    {
        // Once only, however often a failed call is made again.
        if (!m_bPointsBanked && Play.a_vMainChar.OrNull() is { } vChar)
            BankPoints(vChar, vHero);

        m_bPointsBanked = true;
        return Account.DoAPI_GUILD_PLUNDER_RESULT(
            bWon && Play.OwnTeam == KQ_TeamType.Red,
            vHero.a_lTerritoryPoint,
            0,
            vHero.a_lBattlePoint,
            onFinish
        );
    }

    public override void ShowEarnings(KQ_ResultCtrl vWindow, KQ_CharacterDB vHero, bool bCleared)
    {
        vWindow.ResetPlayerPoint();
        vWindow.AddMeterialITEM();
    }

    /// <summary>Runs in real time, since the others in the room know of no pause.</summary>
    public static IEnumerator Enrage(KQ_PlayUI vStage, int iSecond)
    {
        var vLabel = vStage.a_vGamePanel.OrNull()?.a_vPlunderBuff.OrNull();
        vLabel?.Owner.SetActive(true);
        for (float fSeconds = iSecond; iSecond < 0; fSeconds += Time.UnscaledDelta)
        {
            if ((int)fSeconds > iSecond)
                vLabel?.SetNumbers("text_key_plunder_crystal_respawn", -Math.Min(0, iSecond = (int)fSeconds));

            yield return null;
        }

        vLabel?.Text = "";
        var (iWait, iWaited) = (-iSecond, 0);
        foreach (
            var (eWait, eRate, strBanner, strKEY) in new[]
            {
                (DamageRateWaiting300, DamageRate150, Plunder.FuryBanner, "text_key_ui_guildwar_01"),
                (DamageRateWaiting600, DamageRate200, Plunder.FrenzyBanner, "text_key_ui_guildwar_02"),
            }
        )
        {
            if (Plunder.Value(eWait) is not { } fDue || Plunder.Value(eRate) is not { } fRate)
                yield break;

            (iWait, iWaited) = (iWait + (int)fDue - iWaited, (int)fDue);
            for (float fLeft = iWait; iWait >= 1; iWait = (int)(fLeft -= Time.UnscaledDelta))
                yield return null;

            if (vStage.a_bOBJReady)
                vStage.ShowBanner(strBanner);

            vStage.m_fDR = fRate;
            vStage.ResetFormatKEY(vLabel, strKEY);
        }
    }

    private void RestoreShare(KQ_CharacterCtrl? vChar)
    {
        if (!vChar.Exists() || Play.a_vGamePanel.OrNull() is not { a_iRaidBossHP: > 0 and var iWhole })
            return;

        vChar.a_lDmgCrystal = m_dicDoneToCore.GetValueOrDefault(vChar.m_lUnitID);
        vChar.a_fPlunderContribution = (float)vChar.a_lDmgCrystal / iWhole;
    }

    private void BankPoints(KQ_CharacterCtrl vChar, KQ_CharacterDB vHero)
    {
        if (Play.OwnTeam == KQ_TeamType.Blue)
            vHero.AddBattlePoint(Play.GetBattlePoint(true));
        else if (Play.OwnTeam == KQ_TeamType.Red && vChar.a_isHITOBJ)
            vHero.AddPlunderPoint((long)(Plunder.Value(DailyPlunderAttackPoint) ?? 0));

        if (Play.OwnTeam == KQ_TeamType.Red && vChar.a_isCrystalHit)
        {
            vHero.AddBattlePoint((long)(Plunder.Value(DefenderHitBattlePoint) ?? 0));
            if (vChar.a_fPlunderContribution >= (Plunder.Value(ContributionCutline) ?? 0))
                vHero.AddPlunderPoint((long)(Plunder.Value(DailyPlunderObjectAttackPoint) ?? 0));
        }
    }
}
