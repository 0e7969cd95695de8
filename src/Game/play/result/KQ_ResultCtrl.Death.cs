using Death = Orvane.Game.KQ_ResultCtrl.eDeathGroups;
using Fail = Orvane.Game.KQ_ResultCtrl.eFailGroups;
using Line = Orvane.Game.KQ_ResultCtrl.eLabelGroups;

namespace Orvane.Game;

// Death, revival and defeat, and the values that are updated while the window is open.
public partial class KQ_ResultCtrl
{
    /// <summary>Called in a stage with other players when the time for a revival has run out.</summary>
    public Callback?[]? m_vMMOModeDeathTrigger;

    /// <summary>Text and icon in front of the price of a revival. Hidden if it is free.</summary>
    public SceneObject?[]? m_vRevivalFor;

    [TextKey]
    private const string m_strFreeKEY = "text_key_ui_result_revive_free";

    // Value of a revival limit for stages in which the hero can be revived as often as the player likes.
    private const byte m_btNoRevivalLimit = 255;
    private const float m_fUsualRevivalSeconds = 10;

    /// <summary>Seconds after which a player who has died in a live raid returns to the town.</summary>
    internal float m_fGotoSquareRemainTime;

    // Seconds that are left for a revival if the player is alone. Null if no revival is offered, 0 if the player has
    // given up.
    private float? m_fRevivalRemain;
    private bool m_bRevived;

    // Values that the labels show now.
    private int m_iShownCounter = -1;
    private long m_lShownSeconds = -1;
    private int m_iShownKills = -1;

    /// <summary>True after a death, until the hero is revived or the run is lost.</summary>
    public bool OffersRevival { get; private set; }

    /// <summary>True if the countdown of a revival runs.</summary>
    [NotContent]
    public bool a_bCounterFlag { get; set; } = true;

    /// <summary>Seconds in which the player can revive the hero.</summary>
    internal float RevivalSeconds => m_vStageData?.a_fRevivalRemainSec ?? m_fUsualRevivalSeconds;

    private static bool CanAffordPotions
    {
        get
        {
            var vGoodsList = KQ_ShopMGR.a_inst.a_dicShop.GetValueOrDefault(KQ_ShopTabType.advpoint);
            return vGoodsList?.Exists(CanBuyPotion) == true;

            static bool CanBuyPotion(KQ_ShopBase vGoods) =>
                vGoods.a_vShopData is { a_eGoodsType: KQ_ShopGoodsType.potion, a_bEnable: true } vRow
                && vRow.a_iPriceValue <= Account.a_lGold;
        }
    }

    /// <summary>
    /// True if the stage allows potions, and all potions of the player together would not heal the hero completely.
    /// </summary>
    private bool IsShortOfPotions
    {
        get
        {
            if (
                m_vStageData == null
                || m_vStageData.a_btServiceablePotion == 0
                || m_vMainChar.OrNull() is not { } vChar
            )
            {
                return false;
            }

            return Account.a_iHPPotion * KQ_FormulaData.GetRecoveryAmountPerPotion() < vChar.a_iMaxHP;
        }
    }

    /// <summary>Shows the death of the main character, and offers a revival if the stage still allows one.</summary>
    public void ActiveDeathUI()
    {
        ResetFormatKEY(m_vHeadline, "text_key_ui_result_fallen");

        // A player who is alone may lose the run now. Among other players, the fight goes on.
        var isAlone = !KQ_UIBase.a_bCanUseNET;
        if (isAlone)
            ResetResultLineColor(GetResultColor(KQ_StageResult.Failed));

        if (!CanRevive())
        {
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_ui_revival_limit_warning"));
            DeathToFail();
            return;
        }

        // The game no longer repeats the adventure automatically.
        KQ_GameMGR.a_bConsecutivelyFlag = false;
        OffersRevival = true;

        // Among other players, the mode counts the seconds.
        if (isAlone)
            m_fRevivalRemain = RevivalSeconds;

        ShowRevivalOffer();
    }

    /// <summary>
    /// Shows the question whether to revive the hero, what happens when the time for that has run out, and the buttons.
    /// </summary>
    private void ShowRevivalOffer()
    {
        Hide(Line.reward_label, Line.remain_level_reward);
        HighlightEarningsAtRisk();
        ShowRevivalButton(m_vStageData?.a_iRevivalCost ?? 0);
        ShowButtonToLeave();
        Write(Line.death_ask, EndOfCountdownKey());
        Mode.ShowDeath(this);

        // The question takes the place of the items. Some modes show no question.
        var isQuestionShown = IsActive(Death.death_label);
        SetPartsActive(!isQuestionShown, RewardPlace);
    }

    /// <summary>
    /// Shows the button for players who don't want a revival. If they are alone, it ends the run. Among other players,
    /// the fight goes on without them.
    /// </summary>
    private void ShowButtonToLeave()
    {
        var isAmongOthers = KQ_UIBase.a_bCanUseNET;
        SetPartsActive(!isAmongOthers, Death.btt_give_up);
        if (isAmongOthers)
            Show(Death.exit);
    }

    /// <summary>True if the stage allows another revival.</summary>
    private bool CanRevive()
    {
        var isUnlimited = m_vStageData?.a_btRevivalLimitCount == m_btNoRevivalLimit;
        return isUnlimited || Stage.OrNull()?.a_iRevivalLimitCount is not (null or 0);
    }

    /// <summary>Shows the button for a revival with its price, disabled if the player can't pay it.</summary>
    private void ShowRevivalButton(int iCost)
    {
        var isAffordable = Account.a_lOdin >= iCost;
        Write(
            isAffordable ? Line.revival_cost_enable : Line.revival_cost_disable,
            iCost == 0 ? m_strFreeKEY : PlainValueKey,
            iCost
        );
        SetPartsActive(iCost > 0, m_vRevivalFor);
        Show(isAffordable ? Death.btt_revival_enable : Death.btt_revival_disable);
    }

    /// <summary>Text that says what happens when the time for a revival has run out.</summary>
    private static string EndOfCountdownKey()
    {
        if (Mode.RevivesAutomatically)
            return "text_key_ui_melee_death_explain";

        return KQ_UIBase.a_bCanUseNET ? "text_key_ui_result_leads_out" : "text_key_ui_result_ends_run";
    }

    /// <summary>Shows a defeat, with an advice for the next try.</summary>
    public void ActiveFailUI()
    {
        if (m_vStageData == null)
            return;

        HasFailed = true;
        ResetFormatKEY(m_vHeadline, "text_key_ui_result_failed");
        Sounds.PlayMusic(null);
        Sounds.Play("defeat");

        Hide(Line.reward_label, Line.remain_level_reward);
        ShowButtonsAfterDefeat();
        ShowItemsAfterDefeat();

        // Hides the factor by which a good grade raises the earnings.
        ResetMagnification(KQ_StageResult.Failed);
        HighlightEarningsAtRisk();
        Write(Fail.fail, FindAdvice(m_vStageData));
        Mode.ShowDefeat(this, m_vStageData);

        // The service has announced a restart that waited for the end of the run.
        if (KQ_UIBase.a_vCurrentUI.OrNull()?.a_eAutoUpdate == KQ_AutoUpdateMsgType.After_Completion_Progress)
            Start(LeaveForRestart());
    }

    private void ShowItemsAfterDefeat()
    {
        Show(RewardPlace);
        if (!Mode.ShowsItems(KQ_StageResult.Failed))
            ClearITEMs(bReposition: false);

        m_vGetItemView.OrNull()?.ResetToStart();
    }

    private void ShowButtonsAfterDefeat()
    {
        Show(Fail.btt_go_lobby, Fail.btt_go_skill, Fail.btt_go_shop, Fail.btt_go_inven);
        SetPartsActive(Mode.OffersRetryAfterDefeat, Fail.btt_retry_stage);

        // Shows the price of another run.
        ShowRetryNeedItem(bOffersRun: true);

        // Enter must not spend a dungeon key. Modes without a retry button can offer another run for one, so there
        // Enter leads to the lobby.
        SetDefaultButton(Mode.OffersRetryAfterDefeat ? Fail.btt_retry_stage : Fail.btt_go_lobby);

        // The retry button contains its price, which has to be readable on the colour of a default button.
        if (GetLabels(Line.retry_item).OrNull() is { } vPrice)
        {
            vPrice.Colour = Theme.Colours["accentInk"];
            vPrice.Shadow = 0;
        }
    }

    /// <summary>Leaves in the next frame, because the stage may still be filling the window in this one.</summary>
    private IEnumerator LeaveForRestart()
    {
        yield return null;
        OnFinishStage(m_vExitSceneLoader);
    }

    /// <summary>
    /// Returns the text key of the advice that would have helped the player most. Weak items come before potions,
    /// because potions don't make up for them.
    /// </summary>
    private string FindAdvice(KQ_StageData vStage)
    {
        // Without gold for potions, the player must earn some first, whatever else is missing.
        if (IsShortOfPotions && !CanAffordPotions)
            return "text_key_ui_result_no_gold";

        var iItemRating = m_vMainChar.OrNull()?.a_vCharacterDB?.a_vAverageRating?.a_iRatingCodeAndLevel;
        var iStageRating = KQ_CoreLevelData.GetCoreLevelData(vStage.a_iCoreLevel)?.a_iRatingCodeAndLevel;
        if (iItemRating < iStageRating)
            return "text_key_ui_result_weak";

        if (IsShortOfPotions)
            return "text_key_ui_result_no_potions";

        var hasIgnoredPotions = vStage.a_btServiceablePotion > 0 && Account.a_iUsePotionCount == 0;
        return hasIgnoredPotions ? "text_key_ui_result_drink" : "text_key_ui_result_grow";
    }

    /// <summary>Shows or hides the countdown of a revival.</summary>
    public void SetActiveDeathCount(bool bValue)
    {
        SetPartsActive(bValue, Line.death_title);
        if (!bValue)
            Hide(Line.death_pve);
    }

    /// <summary>
    /// Pays the revival. The countdown stops until the service has replied. Otherwise the run could end although the
    /// player has paid.
    /// </summary>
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

    /// <summary>Revives the hero without a payment.</summary>
    public void OnFreeRevival() => OnResurrection(isPay: false);

    /// <summary>Revives the hero and closes the window.</summary>
    /// <param name="isPay">True if the player has paid for the revival.</param>
    public void OnResurrection(bool isPay)
    {
        if (Stage.OrNull() is not { } vStage || m_bRevived)
            return;

        m_bRevived = true;
        OffersRevival = false;
        m_fRevivalRemain = null;
        CloseQuestion();
        vStage.Revival(isPay);

        // If the stage was won during the payment, the window stays open, because it is the only way out.
        var isVictoryShown = IsGraded;
        if (!isVictoryShown)
            PlayClosingCutscene();
    }

    /// <summary>Plays the cutscene at whose end the window closes.</summary>
    private void PlayClosingCutscene() => m_vCutsceneCtrl.OrNull()?.Execute();

    /// <summary>
    /// Gives up the run: the countdown of the revival ends at once. Among other players, this only hides the button.
    /// </summary>
    [Irreversible]
    public void OnGiveUp(SceneObject? vObj)
    {
        if (KQ_UIBase.a_bCanUseNET)
            Hide(vObj);
        else if (m_fRevivalRemain != null)
            m_fRevivalRemain = 0;
    }

    /// <summary>Called in a stage with other players when the time for a revival has run out.</summary>
    public virtual void MMORevival() => ExecDelegates(m_vMMOModeDeathTrigger);

    /// <summary>
    /// Turns a death into a defeat, because the hero can no longer be revived. The dropped items are kept: companions
    /// or the hero's last attacks may still win the run.
    /// </summary>
    public virtual void DeathToFail()
    {
        OffersRevival = false;
        m_fRevivalRemain = null;
        CloseQuestion();
        Hide(m_vDeathGroups);
        ActiveFailUI();
    }

    /// <summary>Counts down the time for a revival. If the player is alone, the run is lost at its end.</summary>
    private void UpdateDeathCount()
    {
        var isCounting = a_bCounterFlag && !IsGraded && Mode.HasRevivalCountdown;
        if (!isCounting || m_vMainChar.OrNull() is not { } vChar || !vChar.IsDie())
            return;

        float fSecondsLeft;
        if (KQ_UIBase.a_bCanUseNET)
        {
            fSecondsLeft = Mode.UpdateRevivalCountdown(this, vChar);
        }
        else
        {
            UpdateCountdownOfSinglePlayer();
            fSecondsLeft = m_fRevivalRemain ?? 0;
        }

        // The last second is shown as 1 and not as 0.
        ShowSecondsToRevival((int)(fSecondsLeft + 1));
    }

    private void ShowSecondsToRevival(int iShownSeconds)
    {
        if (iShownSeconds == m_iShownCounter)
            return;

        m_iShownCounter = iShownSeconds;
        Write(Line.death_counter, PlainValueKey, iShownSeconds);
        Write(Line.current_timer, PlainValueKey, iShownSeconds);

        // The same label shows the countdown, or that the hero can't be revived any more.
        var hasNoRevivalLeft = Stage.OrNull()?.a_iRevivalLimitCount < 1;
        Write(
            Fail.rtr_cant_revival_label,
            hasNoRevivalLeft ? "text_key_ui_rtr_cant_revival" : "text_key_ui_rtr_revival",
            iShownSeconds
        );
    }

    /// <summary>
    /// Counts down the revival of a player who is alone. The run is lost at its end, or at once if the player has given
    /// up.
    /// </summary>
    private void UpdateCountdownOfSinglePlayer()
    {
        if (m_fRevivalRemain == null)
            return;

        if (m_fRevivalRemain != 0)
            m_fRevivalRemain -= KQ_TimeMGR.a_inst.a_fDelta;

        if (m_fRevivalRemain <= 0)
            DeathToFail();
    }

    /// <summary>
    /// Shows how long the player has played in this stage. PERF: Formats the text only once a second.
    /// </summary>
    private void UpdatePlayTime()
    {
        var lSeconds = (long)PlayedSeconds;
        if (lSeconds == m_lShownSeconds)
            return;

        m_lShownSeconds = lSeconds;
        var vTime = TimeSpan.FromSeconds(lSeconds);
        if (Mode is AdventureMode)
            Write(Line.playtime, "text_key_ui_playtime_value", (int)vTime.TotalMinutes, vTime.Seconds);
        else
            Write(Line.playtime, "text_key_ui_playtime2_value", vTime.Hours, vTime.Minutes, vTime.Seconds);
    }

    /// <summary>
    /// Shows the kills of the main character in a field. They can still rise, because an attack may hit after the
    /// window has opened.
    /// </summary>
    private void UpdateKillCount()
    {
        if (Mode is not FieldMode vField || m_vMainChar.OrNull() is not { a_vCharacterDB: not null } vChar)
            return;

        var iKills = vField.KillsOf(vChar);
        if (iKills == m_iShownKills)
            return;

        m_iShownKills = iKills;
        ResetFormatKEY(vField.FindKillLabel(this), PlainValueKey, iKills);

        // The label that says which kills are counted takes the place of gold and experience.
        ResetDefaultGainLabel(bActive: false, eShowLabel: vField.KillExplanation);
    }
}
