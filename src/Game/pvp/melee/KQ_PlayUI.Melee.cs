namespace Orvane.Game;

// The melee: players fight or watch, and challenge each other.
public partial class KQ_PlayUI
{
    // Starting places for OnMeleeBattle.
    private const byte PlaceOfOwnTeam = 0;
    private const byte PlaceOfChallenger = 1;
    private const byte PlaceOfChallenged = 2;

    // Numbers of chat notices.
    private const int NoticeAccepted = 2;
    private const int NoticeRefused = 3;

    /// <summary>
    /// Players whom this player has challenged and who have not replied yet. Replies of all others are ignored, because
    /// they would start a fight that the player does not want.
    /// </summary>
    private readonly HashSet<long> m_vChallenged = [];

    /// <summary>The question whether to accept a challenge.</summary>
    private SceneObject? m_vMeleeBattleMessageBox;

    /// <summary>Changes between fighting and watching.</summary>
    /// <param name="bWatch">True to watch after a countdown, false to fight at once.</param>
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
            OnMeleeBattle(PlaceOfOwnTeam);
        }
    }

    /// <summary>Lets a watching player fight.</summary>
    /// <param name="btPosition">0 for the place of the hero's team, otherwise the number of the place from 1.</param>
    public void OnMeleeBattle(byte btPosition)
    {
        var vChar = m_vMainChar.OrNull();
        if (vChar == null || vChar.m_eMeleeBattleType == KQ_MeleeBattleType.Battle)
            return;

        PrepareSkillsForMelee();
        vChar.m_eMeleeBattleType = KQ_MeleeBattleType.Battle;

        // Without a chosen place, teams with an even number start at the first place, and the others at the second.
        int iPlace = btPosition == PlaceOfOwnTeam ? vChar.m_btTEAM % 2 : btPosition - 1;
        var vPlace = StageRow?.a_vStageBotData?.ElementAtOrDefault(iPlace);
        if (vPlace != null)
        {
            vChar.ResetPOS(vPlace.a_vPosition);
            vChar.ResetROT(vPlace.a_vRotation);
        }

        // As after a revival, nobody can hurt the hero for a moment. StartRevival shows the seconds above the hero.
        vChar.EnableImmotal();
        (Mode as MeleeMode)?.ShowRole(vChar);
        vChar.m_vDynamicGaugeCtrl.OrNull()?.StartRevival();
        SendCC_ENTER(EveryoneInRoom);
    }

    /// <summary>Makes all skills ready except the ancient one, for which the player has to wait.</summary>
    private void PrepareSkillsForMelee()
    {
        foreach (var vSkill in Hero?.GetActiveCharSLOTSKILLs() ?? [])
        {
            vSkill?.ResetCoolTime();
            vSkill?.ResetOverforceCoolTime();
        }

        Hero?.GetSKILL(KQ_SkillSLOT.ancient_Active)?.AncinetFirstReuseTime();
    }

    /// <summary>Lets the player watch, and removes their hero from the other clients.</summary>
    public void OnMeleeWatch()
    {
        var vChar = m_vMainChar.OrNull();
        if (vChar == null)
            return;

        vChar.m_eMeleeBattleType = KQ_MeleeBattleType.Watch;
        SendCC_MELEE_WATCH(bRemove: true, EveryoneInRoom);
        (Mode as MeleeMode)?.ShowRole(vChar);
    }

    /// <summary>Challenges a player.</summary>
    public override void SendCC_MELEE_BATTLE_REQUEST(long lTargetID)
    {
        m_vChallenged.Add(lTargetID);
        base.SendCC_MELEE_BATTLE_REQUEST(lTargetID);
    }

    /// <summary>Asks whether to accept a challenge. The question closes if the challenger leaves.</summary>
    public void OnCC_MELEE_BATTLE_REQUEST(CC_MELEE_BATTLE_REQUEST vMSG)
    {
        if (Mode is not MeleeMode || vMSG.m_lUnitID == Account.a_lSerialNO)
            return;

        DestroyUI(m_vMeleeBattleMessageBox);
        m_vMeleeBattleMessageBox = AskToConfirm(
            Localization.Format("text_key_ui_format_melee_fight_msg", ColourTags.Escape(vMSG.m_strName)),
            CreateReply(bAccepts: true),
            onNo: CreateReply(bAccepts: false)
        );
        StaysOpenWhile.Set(m_vMeleeBattleMessageBox, () => MeleeList.OrNull()?.CheckList(vMSG.m_lUnitID) == true);

        Callback CreateReply(bool bAccepts) => new(this, nameof(MeleeBattleRequestReply), vMSG.m_lUnitID, bAccepts);
    }

    /// <summary>Replies to a challenge, and begins to fight if the player has accepted it.</summary>
    public void MeleeBattleRequestReply(long lChallengerID, bool bBattle)
    {
        SendCC_MELEE_BATTLE_REQUEST_REPLY(lChallengerID, bBattle);
        if (bBattle)
            OnMeleeBattle(PlaceOfChallenged);
    }

    /// <summary>Begins to fight if a player has accepted this player's challenge.</summary>
    public void OnCC_MELEE_BATTLE_REQUEST_REPLY(CC_MELEE_BATTLE_REQUEST_REPLY vMSG)
    {
        bool bWasChallenged = m_vChallenged.Remove(vMSG.m_lUnitID);
        if (!bWasChallenged)
            return;

        KQ_ChatCtrl.MeleeBattleNotice(vMSG.m_bBattle ? NoticeAccepted : NoticeRefused, vMSG.m_strName);
        if (vMSG.m_bBattle)
            OnMeleeBattle(PlaceOfChallenger);
    }
}
