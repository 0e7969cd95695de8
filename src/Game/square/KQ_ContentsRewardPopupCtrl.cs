namespace Orvane.Game;

/// <summary>What the bosses of the trials or the battlefields have dropped for the player, to be collected.</summary>
public class KQ_ContentsRewardPopupCtrl : KQ_SimpleComp, ILiveView
{
    [Needed]
    public Grid m_vGrid = null!;

    [Needed]
    public CountdownLabel m_vTimer = null!;

    [Needed]
    public PriceButton m_vPay = null!;

    /// <summary>On the button that leads to the keeper.</summary>
    [Needed]
    public Label? m_vMoveCaption;

    /// <summary>By <see cref="KQ_GameObj"/>.</summary>
    public SceneObject?[]? m_vGameObj;

    private KQ_StageType m_eStageType = KQ_StageType.count;
    private int m_iCost;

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

    public void InitCtrl(KQ_StageType eType)
    {
        m_eStageType = eType;
        if (
            CurrentScreen is not { } vScreen
            || StageMode.Get(eType) is not FieldMode { ScheduleType: { } eTimetable } vField
        )
        {
            return;
        }
        foreach (var eHeader in (KQ_GameObj[])[KQ_GameObj.subjugate, KQ_GameObj.battlefield])
            Show(eHeader, eHeader == vField.DropsHeader);
        var bKnown = vScreen.GetBattleSchedule(eTimetable, out _, out var dtEnd);
        var bRuns = vField.ShowsRoundTime;
        m_vTimer.Owner.SetActive(bKnown && bRuns);
        m_vTimer.RunFor((dtEnd - Time.DeviceNow).TotalSeconds);
        if (bKnown && !bRuns)
            ResetFormatKEY(m_vMoveCaption, "text_key_ui_contents_move_plunder_time", vScreen.NextBattlefieldTime());
        else
            ResetFormatKEY(m_vMoveCaption, "text_key_trial_go");
        AskForRewards();
    }

    public void AddShownValues(ref StateHash hash) => hash.AddOpenModes();

    public void Redraw() => InitCtrl(m_eStageType);

    public void AskForRewards() => CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_CONQUESTREWARD_REQ(m_eStageType);

    public void AddReward(CS_CONQUESTREWARD_ACK vMSG)
    {
        var (bPaid, vStage) = (
            vMSG.btStatus == 1,
            KQ_GlobalChartMGR.a_inst.GetData<KQ_StageData>(KQ_ChartType.Stage, vMSG.iStage)
        );
        if (bPaid && vStage == null)
            return;
        var vDrops = vMSG.lstType.Zip(vMSG.lstCount).ToList();
        Show(KQ_GameObj.empty, vDrops.Count == 0);
        Show(KQ_GameObj.reward, vDrops.Count > 0);
        Show(KQ_GameObj.free, !bPaid);
        Show(KQ_GameObj.pay, bPaid);
        m_vGameObj.At((int)KQ_GameObj.free).OrNull()?.Get<Button>().OrNull()?.Usable = vDrops.Count > 0;
        m_vPay.Show(m_iCost = bPaid ? vStage!.a_iAcceptCost : 0, vDrops.Count > 0);
        CurrentScreen?.DestroyGridChild(m_vGrid);
        vDrops.ForEach(vDrop => AddReward((KQ_ResourceType)vDrop.First, vDrop.Second));
        m_vGrid.RepositionNow();
    }

    public void OnButtonRewardFree() =>
        Ask(Localization.Get("text_key_ui_subjugate_first_accept_reward_notice"), bPaid: false);

    public void OnButtonRewardPay() =>
        Ask(Localization.Format("text_key_ui_subjugate_accept_reward_notice", m_iCost), bPaid: true);

    public void OnDelegateTakeItem(bool bPaid)
    {
        if (bPaid && Account.a_lOdin < m_iCost)
        {
            CurrentScreen?.ShowMessage(Localization.Get("text_key_error_odin_shortage"));
            return;
        }

        CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_TAKEITEM_REQ(m_eStageType, bPaid);
        CurrentScreen?.DestroyUI(Owner);
    }

    public void OnButtonMove()
    {
        if (CurrentScreen is not KQ_SquareUI vTown)
            return;
        vTown.DestroyUI(Owner);
        vTown.MoveToNPC(KQ_SquareUI.GetNPCType(m_eStageType));
    }

    private void AddReward(KQ_ResourceType eType, int iAmount)
    {
        var fRate = Account
            .GetCharacterDB()
            ?.a_vBuffCMD.GetTotalBuffOptionRate(KQ_BuffOptionType.subjugate_reward, KQ_StageType.count)
            ?? 0;
        var lBonus =
            KQ_AccountCtrl.a_eSubjugateStatus == KQ_BattleStatusType.start
                ? (long)KQ_Util.GetIncreasedValue(iAmount, fRate)
                : 0;
        CurrentScreen
            ?.AddItem<KQ_ItemCtrl>(KQ_Constant.m_strItemDungeonSmall, m_vGrid.Owner)
            .OrNull()
            ?.ResetRecourceItem(eType, iAmount - lBonus, false, lBonus);
    }

    private void Show(KQ_GameObj ePart, bool bShown) => m_vGameObj.At((int)ePart).OrNull()?.SetActive(bShown);

    /// <summary>The end of an opening takes the drops away, and mails them.</summary>
    private void Ask(string strText, bool bPaid) =>
        StaysOpenWhile.Set(
            CurrentScreen?.AskToConfirm(strText, new Callback(this, nameof(OnDelegateTakeItem), bPaid)),
            () => this.Exists() && m_vGrid.Items.Count > 0
        );
}
