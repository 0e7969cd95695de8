namespace Orvane.Game;

/// <summary>
/// Popup in which the player collects what bosses of the trials or battlefields have dropped for them.
/// </summary>
public class KQ_ContentsRewardPopupCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public Grid m_vGrid = null!;

    [Needed]
    public CountdownLabel m_vTimer = null!;

    [Needed]
    public PriceButton m_vPay = null!;

    /// <summary>Caption of the button that leads to the person in town who opens the trials or battlefields.</summary>
    [Needed]
    public Label? m_vMoveCaption;

    /// <summary>Parts of the popup. The index is a <see cref="KQ_GameObj"/>.</summary>
    public SceneObject?[]? m_vGameObj;

    private KQ_StageType m_eStageType = KQ_StageType.count;

    // Price of the drops in odin. 0 for the first ones, which are free.
    private int m_iCost;

    /// <summary>Parts of the popup, as indices of <see cref="m_vGameObj"/>.</summary>
    public enum KQ_GameObj
    {
        free,
        pay,
        empty,
        reward,
        subjugate,
        battlefield,
        count,
    }

    /// <summary>
    /// Shows how long a field (a shared stage) is open or when it opens, and loads the drops of its bosses.
    /// </summary>
    public void InitCtrl(KQ_StageType eType)
    {
        m_eStageType = eType;
        if (CurrentScreen is not { } vScreen || StageMode.Get(eType) is not FieldMode vField)
            return;

        if (vField.ScheduleType is not { } eSchedule)
            return;

        // Trials ("subjugate") and battlefields have different headers.
        ShowPart(KQ_GameObj.subjugate, vField.DropsHeader == KQ_GameObj.subjugate);
        ShowPart(KQ_GameObj.battlefield, vField.DropsHeader == KQ_GameObj.battlefield);
        ShowSchedule(vScreen, vField, eSchedule);
        LoadDrops();
    }

    /// <summary>
    /// Shows how long the current round lasts. For some fields, the button shows when the next round begins instead.
    /// </summary>
    private void ShowSchedule(KQ_UIBase vScreen, FieldMode vField, KQ_BattleScheduleType eSchedule)
    {
        var bHasSchedule = vScreen.GetBattleSchedule(eSchedule, out _, out var dtEnd);
        var bShowsTimeLeft = bHasSchedule && vField.ShowsRoundTime;
        m_vTimer.Owner.SetActive(bShowsTimeLeft);
        if (bShowsTimeLeft)
            m_vTimer.RunFor((dtEnd - Time.DeviceNow).TotalSeconds);

        var bShowsNextRound = bHasSchedule && !vField.ShowsRoundTime;
        if (bShowsNextRound)
            ResetFormatKEY(m_vMoveCaption, "text_key_ui_contents_move_plunder_time", vScreen.NextBattlefieldTime());
        else
            ResetFormatKEY(m_vMoveCaption, "text_key_trial_go");
    }

    public void AddShownValues(ref StateHash hash) => hash.AddOpenModes();

    public void Redraw() => InitCtrl(m_eStageType);

    /// <summary>Asks the room server for the drops.</summary>
    public void LoadDrops() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_CONQUESTREWARD_REQ(m_eStageType);

    /// <summary>Shows the drops that the room server has sent, and what it costs to collect them.</summary>
    public void AddReward(CS_CONQUESTREWARD_ACK vMSG)
    {
        // The room server decides whether the player collects the drops for free.
        const byte btStatusNotFree = 1;
        var bMustPay = vMSG.btStatus == btStatusNotFree;
        var vStage = KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vMSG.iStage);
        if (bMustPay && vStage == null)
            return;

        var vDrops = vMSG.lstType.Zip(vMSG.lstCount).ToList();
        var bHasDrops = vDrops.Count > 0;
        ShowPart(KQ_GameObj.empty, !bHasDrops);
        ShowPart(KQ_GameObj.reward, bHasDrops);
        ShowPart(KQ_GameObj.free, !bMustPay);
        ShowPart(KQ_GameObj.pay, bMustPay);

        m_iCost = bMustPay ? vStage!.a_iAcceptCost : 0;
        var vFreeButton = m_vGameObj.At((int)KQ_GameObj.free).OrNull()?.Get<Button>().OrNull();
        vFreeButton?.Usable = bHasDrops;
        m_vPay.Show(m_iCost, bHasDrops);

        CurrentScreen?.DestroyGridChild(m_vGrid);
        foreach (var (iType, iAmount) in vDrops)
            AddReward((KQ_ResourceType)iType, iAmount);
        m_vGrid.RepositionNow();
    }

    public void OnButtonRewardFree() =>
        AskToCollect(Localization.Get("text_key_ui_subjugate_first_accept_reward_notice"), bPaid: false);

    public void OnButtonRewardPay() =>
        AskToCollect(Localization.Format("text_key_ui_subjugate_accept_reward_notice", m_iCost), bPaid: true);

    /// <summary>Collects the drops and closes the popup, if the player can pay for them.</summary>
    public void OnDelegateTakeItem(bool bPaid)
    {
        if (bPaid && Account.a_lOdin < m_iCost)
        {
            CurrentScreen?.ShowMessage(Localization.Get("text_key_error_odin_shortage"));
            return;
        }

        var vSession = CheckSession(GROUP_TYPE.GAME_ROOM);
        if (vSession == null)
        {
            CurrentScreen?.ShowMessage(Localization.Get("text_key_error_connect"));
            return;
        }

        vSession.SendCS_TAKEITEM_REQ(m_eStageType, bPaid);
        CurrentScreen?.DestroyUI(Owner);
    }

    /// <summary>Leads the player to the person in town who opens the trials or battlefields.</summary>
    public void OnButtonMove()
    {
        if (CurrentScreen is not KQ_SquareUI vTown)
            return;
        vTown.DestroyUI(Owner);
        vTown.MoveToNPC(KQ_SquareUI.GetNPCType(m_eStageType));
    }

    /// <summary>Adds a row for a drop, which shows the bonus apart from the rest.</summary>
    private void AddReward(KQ_ResourceType eType, int iAmount)
    {
        var lBonus = BonusIn(iAmount);
        var vRow = CurrentScreen?.AddItem<KQ_ItemCtrl>(KQ_Constant.m_strItemDungeonSmall, m_vGrid.Owner);
        vRow.OrNull()?.ResetRecourceItem(eType, iAmount - lBonus, bRotate: false, lBonus);
    }

    /// <summary>
    /// Returns how much of a drop comes from a buff of the hero. It only works while the trial is open.
    /// </summary>
    private static long BonusIn(int iAmount)
    {
        if (KQ_AccountCtrl.a_eSubjugateStatus != KQ_BattleStatusType.start)
            return 0;

        const KQ_StageType eAnyStage = KQ_StageType.count;
        var vBuffs = Account.GetCharacterDB()?.a_vBuffCMD;
        var fRate = vBuffs?.GetTotalBuffOptionRate(KQ_BuffOptionType.subjugate_reward, eAnyStage) ?? 0;

        // In spite of its name, this adds nothing: it returns how much of the amount is the bonus.
        return (long)KQ_Util.GetIncreasedValue(iAmount, fRate);
    }

    private void ShowPart(KQ_GameObj ePart, bool bShown) => m_vGameObj.At((int)ePart).OrNull()?.SetActive(bShown);

    /// <summary>
    /// Asks whether to collect the drops. The question closes if there are none any more: when the place closes, they
    /// are sent by mail.
    /// </summary>
    private void AskToCollect(string strText, bool bPaid)
    {
        var vBox = CurrentScreen?.AskToConfirm(strText, new Callback(this, nameof(OnDelegateTakeItem), bPaid));
        StaysOpenWhile.Set(vBox, () => this.Exists() && m_vGrid.Items.Count > 0);
    }
}
