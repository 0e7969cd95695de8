namespace Orvane.Game;

// What happens in melee and free fight.
internal abstract partial class RoundMode
{
    public override bool HasOtherPlayers => true;

    public override bool IsPvp => true;

    public override bool MarksTeams => false;

    public override bool JoinsRunningBattle => true;

    /// <summary>Called when a free fight has begun, has ended or is about to begin.</summary>
    public abstract void OnStatus(CS_MELEESTATUS_ACK vRecord);

    /// <summary>
    /// Cancels the countdown before the player leaves if the player's hero is hit, so that nobody can escape a fight.
    /// </summary>
    public override void OnHit(KQ_CharacterCtrl? vAttacker, KQ_UnitBase vTarget, int iDamage)
    {
        var vCountdown = Play.a_vChannelWaitingCTRL;
        bool bHeroIsHit = vTarget == Play.a_vMainChar && iDamage >= 0;
        if (!bHeroIsHit || vCountdown == null)
            return;

        Play.DestroyUI(vCountdown.Owner);
        Play.SimpleMessageBox(Localization.Get("text_key_melee_hit_while_leaving"));
    }
}

// What happens in the melee.
internal sealed partial class MeleeMode
{
    /// <summary>Closes the melee when a free fight is about to begin.</summary>
    public override void OnStatus(CS_MELEESTATUS_ACK vRecord)
    {
        if (KQ_AccountCtrl.a_eFreeFightStatus != KQ_FreeFightStatusType.normal)
            Play.GoToTown();
    }

    /// <summary>Each player watches at first.</summary>
    public override void OnHeroMade(KQ_CharacterCtrl vHero)
    {
        base.OnHeroMade(vHero);
        vHero.m_eMeleeBattleType = KQ_MeleeBattleType.Watch;
        vHero.Changelayers();
        vHero.ResetPOS(Vector3.Zero);
        vHero.ResetROT(Vector3.Zero);
        Play.a_vJoystickCtrl.OrNull()?.a_vButtonBase.OrNull()?.SetActive(false);
    }

    public override void Open(KQ_GamePanelCtrl vPanel)
    {
        base.Open(vPanel);
        vPanel.ShowMeleeSet();
        vPanel.a_vPotionCtrl.OrNull()?.Owner.SetActive(false);
        vPanel.MeleeWatchState(true);
    }

    /// <summary>The melee has only two starting places, which all teams share.</summary>
    public override KQ_StageBotData? FindSpawnPoint(KQ_CharacterCtrl vHero, KQ_StageData vRow) =>
        vRow.a_vStageBotData?.ElementAtOrDefault(vHero.m_btTEAM % 2);

    /// <summary>
    /// Sets hero and controls for a player who fights or who watches. The hero of a player who watches is hidden.
    /// </summary>
    public void ShowRole(KQ_CharacterCtrl vChar)
    {
        bool bFights = vChar.m_eMeleeBattleType == KQ_MeleeBattleType.Battle;
        vChar.Changelayers();
        Play.a_vJoystickCtrl.OrNull()?.a_vButtonBase.OrNull()?.SetActive(bFights);
        Play.a_vGamePanel.OrNull()?.ShowMeleeRole(bFights);
    }

    /// <summary>Introduces the player to the others, and asks them to introduce themselves.</summary>
    public void OnRoomReady()
    {
        Play.a_vGamePanel.OrNull()?.a_vMeleePlayerListCtrl.OrNull()?.Clear();
        Play.SendCC_MELEE_WATCH(bRemove: false, KQ_OBJBase.EveryoneInRoom);
    }

    /// <summary>
    /// Fighters don't ask the others to introduce themselves, because each player has already done so when they began
    /// to watch.
    /// </summary>
    public override void FillEnterRecord(CC_ENTER vMSG) => vMSG.m_bReply = false;

    public override void OnPlayerEntered(CC_ENTER vMSG, KQ_CharacterCtrl? vChar)
    {
        if (vChar.Exists())
            Play.EnterMelee(vChar);
    }

    /// <summary>Handles the messages that the clients in the melee send each other.</summary>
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

    /// <summary>Removes a player who has left from the list. The chat reports it if they were watching.</summary>
    public override void OnLeaving(long lUserID)
    {
        string? strName = Play.a_vGamePanel.OrNull()?.a_vMeleePlayerListCtrl.OrNull()?.RemoveList(lUserID);
        if (!string.IsNullOrEmpty(strName))
            KQ_ChatCtrl.PlayNotice(KQ_ChatCtrl.NoticeLeave, strName);
    }
}
