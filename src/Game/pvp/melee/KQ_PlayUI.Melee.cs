namespace Orvane.Game;

// The melee field: fighting or watching, and the challenges between those who are there.
public partial class KQ_PlayUI
{
    private const byte OwnSide = 0,
        ChallengersSide = 1,
        OpponentsSide = 2;
    private const int NoticeAccepted = 2,
        NoticeRefused = 3;

    // Those who have been challenged and have not answered. Nobody else's answer may pull the player into the fight.
    private readonly HashSet<long> m_vChallenged = [];
    private SceneObject? m_vMeleeBattleMessageBox;

    public void OnMeleeBattleTypeChange(bool bWatch)
    {
        if (bWatch)
        {
            CreateWaitingPopup()
                .OrNull()
                ?.ResetData("text_key_ui_watch_waiting", [new Callback(this, nameof(OnMeleeWatch))]);
        }
        else
        {
            OnMeleeBattle(OwnSide);
        }
    }

    /// <param name="btPosition">0 for the side of the own team, else the side's number from 1.</param>
    public void OnMeleeBattle(byte btPosition)
    {
        if (m_vMainChar.OrNull() is not { m_eMeleeBattleType: not KQ_MeleeBattleType.Battle } vChar)
            return;

        foreach (var vSkill in Hero?.GetActiveCharSLOTSKILLs() ?? [])
        {
            vSkill?.ResetCoolTime();
            vSkill?.ResetOverforceCoolTime();
        }

        Hero?.GetSKILL(KQ_SkillSLOT.ancient_Active)?.AncinetFirstReuseTime();
        vChar.m_eMeleeBattleType = KQ_MeleeBattleType.Battle;
        if (
            Row?.a_vStageBotData?.ElementAtOrDefault(btPosition == OwnSide ? vChar.m_btTEAM & 1 : btPosition - 1) is
            { } vPlace
        )
        {
            vChar.ResetPOS(vPlace.a_vPosition);
            vChar.ResetROT(vPlace.a_vRotation);
        }

        vChar.EnableImmotal();
        (Mode as MeleeMode)?.ShowRole(vChar);
        vChar.m_vDynamicGaugeCtrl.OrNull()?.StartRevival();
        SendCC_ENTER(EveryoneInRoom);
    }

    public void OnMeleeWatch()
    {
        if (m_vMainChar.OrNull() is not { } vChar)
            return;

        vChar.m_eMeleeBattleType = KQ_MeleeBattleType.Watch;
        SendCC_MELEE_WATCH(true, EveryoneInRoom);
        (Mode as MeleeMode)?.ShowRole(vChar);
    }

    public override void SendCC_MELEE_BATTLE_REQUEST(long lTargetID)
    {
        m_vChallenged.Add(lTargetID);
        base.SendCC_MELEE_BATTLE_REQUEST(lTargetID);
    }

    public void OnCC_MELEE_BATTLE_REQUEST(CC_MELEE_BATTLE_REQUEST vMSG)
    {
        if (Mode is not MeleeMode || vMSG.m_lUnitID == Account.a_lSerialNO)
            return;

        DestroyUI(m_vMeleeBattleMessageBox);
        m_vMeleeBattleMessageBox = AskToAccept(
            Localization.Format("text_key_ui_format_melee_fight_msg", ColourTags.Escape(vMSG.m_strName)),
            Answer(true),
            Answer(false)
        );
        StaysOpenWhile.Set(m_vMeleeBattleMessageBox, () => MeleeList.OrNull()?.CheckList(vMSG.m_lUnitID) == true);

        Callback Answer(bool bBattle) => new(this, nameof(MeleeBattleRequestReply), vMSG.m_lUnitID, bBattle);
    }

    public void MeleeBattleRequestReply(long lChallengerID, bool bBattle)
    {
        SendCC_MELEE_BATTLE_REQUEST_REPLY(lChallengerID, bBattle);
        if (bBattle)
            OnMeleeBattle(OpponentsSide);
    }

    public void OnCC_MELEE_BATTLE_REQUEST_REPLY(CC_MELEE_BATTLE_REQUEST_REPLY vMSG)
    {
        if (!m_vChallenged.Remove(vMSG.m_lUnitID))
            return;

        KQ_ChatCtrl.MeleeBattleNotice(vMSG.m_bBattle ? NoticeAccepted : NoticeRefused, vMSG.m_strName);
        if (vMSG.m_bBattle)
            OnMeleeBattle(ChallengersSide);
    }
}
