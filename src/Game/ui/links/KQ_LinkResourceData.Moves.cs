namespace Orvane.Game;

// Asking the player whether to go to the place, and going there.
public partial class KQ_LinkResourceData
{
    [TextKey]
    public const string m_strShopKEY = "text_key_ui_top_menu_shop";

    private const string ShopScene = "ui_scene_shop";

    [TextKey]
    private const string MoveKey = "text_key_move_contents";

    [TextKey]
    private const string OpensAtKey = "text_key_contents_start_time";

    [TextKey]
    private const string FailureKey = "text_key_ui_system_fail";

    public KQ_StageType a_eStageType => (KQ_StageType)m_iStageType;

    private bool IsStageLink => m_iStageType >= 0 && m_iShopTabType < 0;

    private bool IsShopLink => m_iStageType < 0 && m_iShopTabType >= 0;

    /// <summary>The timetable that a kind of stage is waiting for; none while it is open.</summary>
    public static KQ_BattleScheduleType? ScheduleWhileClosed(KQ_StageType eType) =>
        StageMode.Get(eType).ScheduleWhileClosed;

    /// <summary>When it next opens, as a time of day; empty while the timetable is unknown.</summary>
    public static string GetEventStageTime(KQ_BattleScheduleType eType)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        if (eType == KQ_BattleScheduleType.battlefield)
            return vScreen?.NextBattlefieldTime() ?? "";

        return vScreen?.GetBattleSchedule(eType, out var dtStart, out _) == true ? TextFormatter.Clock(dtStart) : "";
    }

    /// <summary>Runs the callback if the player wants to go. A closed place only tells when it opens.</summary>
    public void ExecByMessageBox(Callback? vDelegate)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        if (IsStageLink && ScheduleWhileClosed(a_eStageType) != null)
        {
            vScreen?.ShowMessage(GetButtonMSG());
        }
        else if (IsStageLink || IsShopLink)
        {
            vScreen?.MessageBox(
                KQ_MBType.TwoButton,
                GetButtonMSG(),
                ["text_key_ui_yes", "text_key_ui_no"],
                [
                    [vDelegate],
                ]
            );
        }
    }

    public string GetButtonMSG()
    {
        if (IsShopLink)
            return Localization.Format(MoveKey, Localization.Get(m_strShopKEY));

        if (!IsStageLink)
            return Localization.Get(FailureKey);

        var strTitle = Localization.Get(KQ_StageData.GetTitleKey(a_eStageType));
        return ScheduleWhileClosed(a_eStageType) is { } eSchedule
            ? Localization.Format(OpensAtKey, strTitle, GetEventStageTime(eSchedule))
            : Localization.Format(MoveKey, strTitle);
    }

    public void Exec()
    {
        if (IsStageLink)
            GoToStage();
        else if (IsShopLink)
            GoToShop();
    }

    /// <summary>Stages are entered from the town.</summary>
    public void GoToStage()
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is KQ_SquareUI vSquare)
        {
            StageMode.Get(a_eStageType).Visit(vSquare);
            vSquare.CloseLinkResourcePopup();
            return;
        }

        KQ_ResMGR.a_inst.a_eMoveToNPC = KQ_SquareUI.GetNPCType(a_eStageType);
        KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneTown);
    }

    public void GoToShop()
    {
        KQ_ShopMGR.a_inst.a_eShopCallTabType = (KQ_ShopTabType)m_iShopTabType;
        KQ_ResMGR.a_inst.LoadScene(ShopScene);
    }
}
