namespace Orvane.Game;

internal abstract partial class RoundMode
{
    public override bool HasOtherPlayers => true;

    public override bool IsPvp => true;

    public override bool MarksTeams => false;

    public override bool JoinsRunningBattle => true;

    /// <summary>The hours have begun or ended, or the round has come to its next part.</summary>
    public abstract void OnStatus(CS_MELEESTATUS_ACK vRecord);

    /// <summary>Nobody slips out of a fight by the countdown that leads away.</summary>
    public override void OnHit(KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget, int iDamage)
    {
        if (vTarget != Play.a_vMainChar || iDamage < 0 || Play.a_vChannelWaitingCTRL is not { } vCountdown)
            return;

        Play.DestroyUI(vCountdown.Owner);
        Play.SimpleMessageBox(Localization.Get("text_key_melee_truce_broken"));
    }
}

internal sealed partial class MeleeMode
{
    public override void OnStatus(CS_MELEESTATUS_ACK vRecord)
    {
        if (KQ_AccountCtrl.a_eFreeFightStatus != KQ_FreeFightStatusType.normal)
            Play.GoToTown();
    }

    /// <summary>Everybody begins as a watcher.</summary>
    public override void OnHeroMade(KQ_CharacterCtrl vHero)
    {
        base.OnHeroMade(vHero);
        vHero.m_eMeleeBattleType = KQ_MeleeBattleType.Watch;
        vHero.Changelayers();
        vHero.ResetPOS(Vector3.Zero);
        vHero.ResetROT(Vector3.Zero);
        Play.a_vJoystickCtrl.OrNull()?.a_vButtonBase.OrNull()?.SetActive(false);
        Play.m_vCamera3D.OrNull()?.a_bFromStands = true;
    }

    public override void Open(KQ_GamePanelCtrl vPanel)
    {
        base.Open(vPanel);
        vPanel.ShowMeleeSet();
        vPanel.a_vPotionCtrl.OrNull()?.Owner.SetActive(false);
        vPanel.MeleeWatchState(true);
    }

    /// <summary>The field has two places, however many its teams are.</summary>
    public override KQ_StageBotData? FindSpawnPoint(KQ_CharacterCtrl vHero, KQ_StageData vRow) =>
        vRow.a_vStageBotData?.ElementAtOrDefault(vHero.m_btTEAM & 1);

    /// <summary>Shows the controls and the view of a fighter or of a watcher.</summary>
    public void ShowRole(KQ_CharacterCtrl vChar)
    {
        var bFights = vChar.m_eMeleeBattleType == KQ_MeleeBattleType.Battle;
        Play.m_vCamera3D.OrNull()?.a_bFromStands = !bFights;
        if (!bFights)
            Play.KeepInView(null);

        vChar.Changelayers();
        Play.a_vJoystickCtrl.OrNull()?.a_vButtonBase.OrNull()?.SetActive(bFights);
        if (Play.a_vGamePanel.OrNull() is not { } vPanel)
            return;

        vPanel.a_vPotionCtrl.OrNull()?.Owner.SetActive(bFights);
        vPanel.ShowMeleePlayerList(!bFights);
        vPanel.MeleeWatchButton(bFights);
        vPanel.MeleeWatchState(!bFights);
    }

    public void OnRoomReady()
    {
        Play.a_vGamePanel.OrNull()?.a_vMeleePlayerListCtrl.OrNull()?.Clear();
        Play.SendCC_MELEE_WATCH(false, KQ_OBJBase.EveryoneInRoom);
    }

    /// <summary>Who wants an answer asks as a watcher.</summary>
    public override void FillEnterRecord(CC_ENTER vMSG) => vMSG.m_bReply = false;

    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        if (!vChar.Exists())
            return;

        Play.EnterMelee(vChar);
        if (Play.a_vMainChar.OrNull()?.IsWatching == false)
            Play.KeepInView(vChar);
    }

    public override void OnModeRecord(CC_RECORD? vMSG)
    {
        switch (vMSG)
        {
            case CC_MELEE_WATCH vWatch:
                Play.OnCC_MELEE_WATCH(vWatch);
                break;
            case CC_MELEE_BATTLE_REQUEST vRequest:
                Play.OnCC_MELEE_BATTLE_REQUEST(vRequest);
                break;
            case CC_MELEE_BATTLE_REQUEST_REPLY vReply:
                Play.OnCC_MELEE_BATTLE_REQUEST_REPLY(vReply);
                break;
        }
    }

    public override void OnLeaving(long lUserID)
    {
        if (Play.a_vGamePanel.OrNull()?.a_vMeleePlayerListCtrl.OrNull()?.RemoveList(lUserID) is { Length: > 0 } strName)
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeLeave, strName);
    }
}
