using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

// The screens of a death and of a failure, the revival, and the counters that run while the window is open.
public partial class KQ_ResultCtrl
{
    [TextKey]
    public const string ShortOfPotions = "text_key_ui_result_no_potions";

    /// <summary>Run when the time for a revival has run out in a shared stage.</summary>
    public Callback?[]? m_vMMOModeDeathTrigger;

    /// <summary>Stand before the price of a revival, unless it is free.</summary>
    public SceneObject?[]? m_vRevivalFor;

    [TextKey]
    private const string m_strFreeKEY = "text_key_ui_result_revive_free";

    private const byte m_btNoRevivalLimit = 255;
    private const float m_fUsualRevivalSeconds = 10;

    /// <summary>After which a fallen raider is led to the town.</summary>
    internal float m_fGotoSquareRemainTime;

    // Offline only; none unless a revival is on offer, and zero once the player has given up.
    private float? m_fRevivalRemain;
    private bool m_bRevived;
    private int m_iShownCounter = -1;
    private long m_lShownSeconds = -1;
    private int m_iShownKills = -1;

    /// <summary>The countdown of a death runs only while this is set.</summary>
    [NotContent]
    public bool a_bCounterFlag { get; set; } = true;

    internal float RevivalSeconds => m_vStageData?.a_fRevivalRemainSec ?? m_fUsualRevivalSeconds;

    /// <summary>He is short of them and can pay for more: without gold the shop is no help.</summary>
    private bool ShouldBuyPotions =>
        IsShortOfPotions
        && KQ_ShopMGR
            .a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.advpoint)
            ?.Exists(vGoods =>
                vGoods.a_vShopData is { a_eGoodsType: KQ_ShopGoodsType.potion, a_bEnable: true } vRow
                && vRow.a_iPriceValue <= Account.a_lGold
            ) == true;

    /// <summary>What he has left would not heal him once.</summary>
    private bool IsShortOfPotions =>
        m_vStageData?.a_btServiceablePotion > 0
        && m_vMainChar.OrNull() is { } vChar
        && Account.a_iHPPotion * KQ_FormulaData.GetRecoveryAmountPerPotion() < vChar.a_iMaxHP;

    public void ActiveDeathUI()
    {
        ResetFormatKEY(m_vHeadline, "text_key_ui_result_fallen");
        if (!KQ_UIBase.a_bCanUseNET)
            ResetResultLineColor(GetResultColor(KQ_StageResult.Failed));

        if (
            m_vStageData?.a_btRevivalLimitCount != m_btNoRevivalLimit
            && Stage.OrNull()?.a_iRevivalLimitCount is null or 0
        )
        {
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_ui_revival_limit_warning"));
            DeathToFail();
            return;
        }

        var iCost = m_vStageData?.a_iRevivalCost ?? 0;
        var bAffordable = Account.a_lOdin >= iCost;
        Write(
            bAffordable ? Line.revival_cost_enable : Line.revival_cost_disable,
            iCost == 0 ? m_strFreeKEY : m_strValueKEY,
            iCost
        );
        SetPartsActive(iCost > 0, m_vRevivalFor);
        Show(bAffordable ? Death.btt_revival_enable : Death.btt_revival_disable, Death.btt_give_up);
        Hide(Line.reward_label, Line.remain_level_reward);
        if (Stage.OrNull()?.a_bTutorialSTAGE == true)
            Hide(GetDeathUI(Death.btt_give_up).OrNull()?.FindChild("keycap"));

        Emphasise();
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        if (KQ_UIBase.a_bCanUseNET)
        {
            Show(Death.exit);
            Hide(Death.btt_give_up);
        }
        else
        {
            m_fRevivalRemain = RevivalSeconds;
        }

        Write(
            Line.death_ask,
            Mode.RevivesAutomatically ? "text_key_ui_melee_death_explain"
                : KQ_UIBase.a_bCanUseNET ? "text_key_ui_result_leads_out"
                : "text_key_ui_result_ends_run"
        );
        Mode.ShowDeath(this);
        SetPartsActive(!Offers(Death.death_label), RewardPlace);
    }

    public void ActiveFailUI()
    {
        if (m_vStageData == null)
            return;

        HasFailed = true;
        ResetFormatKEY(m_vHeadline, "text_key_ui_result_failed");
        Sounds.PlayMusic(null);
        Sounds.Play("defeat");
        Hide(Line.reward_label, Line.remain_level_reward);
        Show(Fail.btt_go_lobby, RewardPlace);
        ShowRetryNeedItem(true);
        SetPartsActive(Mode.OffersRetryAfterDefeat, Fail.btt_retry_stage);
        SetDefaultButton(Fail.btt_retry_stage);
        Show(Fail.btt_go_skill, Fail.btt_go_shop, Fail.btt_go_inven);
        if (!Mode.ShowsItems(KQ_StageResult.Failed))
            ClearITEMs(false);

        ResetMagnification(KQ_StageResult.Failed);
        Emphasise();
        m_vGetItemView.OrNull()?.ResetToStart();
        Write(Fail.fail, Advice(m_vStageData));
        Mode.ShowDefeat(this, m_vStageData);
        if (KQ_UIBase.a_vCurrentUI.OrNull()?.a_eAutoUpdate == KQ_AutoUpdateMsgType.After_Completion_Progress)
            Start(FinishSoon());

        // Not at once: the stage may still be filling the window.
        IEnumerator FinishSoon()
        {
            yield return null;
            OnFinishStage(m_vExitSceneLoader);
        }
    }

    /// <summary>The nearest thing that would have helped him. Potions don't make up for weak gear.</summary>
    private string Advice(KQ_StageData vStage) =>
        IsShortOfPotions && !ShouldBuyPotions ? "text_key_ui_result_no_gold"
        : !IsShortOfPotions && vStage.a_btServiceablePotion > 0 && Account.a_iUsePotionCount == 0
            ? "text_key_ui_result_drink"
        : m_vMainChar.OrNull()?.a_vCharacterDB?.a_vAverageRating?.a_iRatingCodeAndLevel
        < KQ_CoreLevelData.GetCoreLevelData(vStage.a_iCoreLevel)?.a_iRatingCodeAndLevel
            ? "text_key_ui_result_weak"
        : IsShortOfPotions ? ShortOfPotions
        : "text_key_ui_result_grow";

    public void SetActiveDeathCount(bool bValue)
    {
        SetPartsActive(bValue, Line.death_title);
        if (!bValue)
            Hide(Line.death_pve);
    }

    /// <summary>The countdown waits for the answer, or a hero who has paid could lose the run meanwhile.</summary>
    [Irreversible]
    public void OnRevival()
    {
        if (m_vStageData != null && a_bCounterFlag && !m_bRevived)
            Start(Pay(m_vStageData.a_iID));

        IEnumerator Pay(int iStageID)
        {
            a_bCounterFlag = false;
            yield return Account.DoAPI_CHARACTER_REVIVAL(iStageID);
            a_bCounterFlag = !m_bRevived;
        }
    }

    public void OnFreeRevival() => OnResurrection(false);

    public void OnResurrection(bool isPay)
    {
        if (Stage.OrNull() is not { } vStage || m_bRevived)
            return;

        (m_bRevived, m_fRevivalRemain) = (true, null);
        DropQuestion();
        vStage.Revival(isPay);

        // The stage may have been won while the price was on its way, and its window is then the only way out.
        if (!IsGraded)
            m_vCutsceneCtrl.OrNull()?.Execute();
    }

    [Irreversible]
    public void OnGiveUp(SceneObject? vObj)
    {
        if (KQ_UIBase.a_bCanUseNET)
            Hide(vObj);
        else if (m_fRevivalRemain != null)
            m_fRevivalRemain = 0;
    }

    public virtual void MMORevival() => ExecDelegates(m_vMMOModeDeathTrigger);

    public virtual void DeathToFail()
    {
        m_fRevivalRemain = null;
        DropQuestion();
        Hide(m_vDeathGroups);

        // The drops stay with the record: his companions, or what he has set flying, may win the run after all.
        ActiveFailUI();
    }

    private void UpdateDeathCount()
    {
        if (
            !a_bCounterFlag
            || IsGraded
            || !Mode.HasRevivalCountdown
            || m_vMainChar.OrNull() is not { } vChar
            || !vChar.IsDie()
        )
        {
            return;
        }

        if (!KQ_UIBase.a_bCanUseNET && (m_fRevivalRemain == 0 || (m_fRevivalRemain -= KQ_TimeMGR.a_inst.a_fDelta) <= 0))
            DeathToFail();

        var fLeft = KQ_UIBase.a_bCanUseNET ? Mode.UpdateRevivalCountdown(this, vChar) : m_fRevivalRemain ?? 0;
        if ((int)(fLeft + 1) == m_iShownCounter)
            return;

        m_iShownCounter = (int)(fLeft + 1);
        Write(Line.death_counter, m_strValueKEY, m_iShownCounter);
        Write(Line.current_timer, m_strValueKEY, m_iShownCounter);
        var bLast = Stage.OrNull()?.a_iRevivalLimitCount < 1;
        Write(
            Fail.rtr_cant_revival_label,
            bLast ? "text_key_ui_rtr_cant_revival" : "text_key_ui_rtr_revival",
            m_iShownCounter
        );
    }

    private void UpdatePlayTime()
    {
        if ((long)PlayedSeconds == m_lShownSeconds)
            return;

        var vTime = TimeSpan.FromSeconds(m_lShownSeconds = (long)PlayedSeconds);
        if (Mode is not AdventureMode)
            Write(Line.playtime, "text_key_ui_playtime2_value", vTime.Hours, vTime.Minutes, vTime.Seconds);
        else
            Write(Line.playtime, "text_key_ui_playtime_value", vTime.Minutes, vTime.Seconds);
    }

    private void UpdateKillCount()
    {
        if (
            Mode is not FieldMode vField
            || m_vMainChar.OrNull() is not { a_vCharacterDB: not null } vChar
            || vField.KillsOf(vChar) is var iKills && iKills == m_iShownKills
        )
        {
            return;
        }

        ResetDefaultGainLabel(false, vField.Explanation);
        ResetFormatKEY(vField.FindKillLabel(this), m_strValueKEY, m_iShownKills = iKills);
    }

    // Companions strike on for him, and a blow may land after the window has opened. It is told once it is stored.
    private void UpdateFieldGains()
    {
        if (IsGraded || Mode is not FieldMode || Stage.OrNull()?.a_vGamePanel.OrNull() is not { } vPanel)
            return;

        if (vPanel.GetSavedExp() > m_vExp.Basic)
            ResetTimeExp(vPanel.GetSavedExp());

        if (vPanel.GetSavedGold() > m_vGold.Basic)
            ResetTimeGold(vPanel.GetSavedGold());
    }
}
