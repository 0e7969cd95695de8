namespace Orvane.Game;

// Asks the player whether to go to a place where a resource is available, and goes there. The place is a stage or a
// page of the shop.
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

    /// <summary>
    /// Returns the schedule that tells when this kind of stage opens, or null if it is open now or always open.
    /// </summary>
    public static KQ_BattleScheduleType? ScheduleWhileClosed(KQ_StageType eType) =>
        StageMode.Get(eType).ScheduleWhileClosed;

    /// <summary>
    /// Returns the time of day at which the next event of this schedule begins. Returns an empty text if the service
    /// has not sent the schedule yet.
    /// </summary>
    public static string GetEventStageTime(KQ_BattleScheduleType eType)
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return "";

        if (eType == KQ_BattleScheduleType.battlefield)
            return vScreen.NextBattlefieldTime() ?? "";

        return vScreen.GetBattleSchedule(eType, out var dtStart, out _) ? TextFormatter.TimeOfDay(dtStart) : "";
    }

    /// <summary>
    /// Asks the player whether to go to the place. If it is closed now, only tells them when it opens. Does nothing for
    /// a row of the table that names no place.
    /// </summary>
    /// <param name="vDelegate">Runs if the player says yes.</param>
    public void ExecByMessageBox(Callback? vDelegate)
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        var bIsClosed = IsStageLink && ScheduleWhileClosed(a_eStageType) != null;
        if (bIsClosed)
            vScreen?.ShowMessage(GetButtonMSG());
        else if (IsStageLink || IsShopLink)
            vScreen?.AskToConfirm(GetButtonMSG(), vDelegate, "text_key_ui_yes", "text_key_ui_no");
    }

    /// <summary>
    /// Returns the question whether to go to the place, or the message when it opens. For a row of the table that names
    /// no place, returns an error message.
    /// </summary>
    public string GetButtonMSG()
    {
        if (IsShopLink)
            return Localization.Format(MoveKey, Localization.Get(m_strShopKEY));

        if (!IsStageLink)
            return Localization.Get(FailureKey);

        var strTitle = Localization.Get(KQ_StageData.GetTitleKey(a_eStageType));
        if (ScheduleWhileClosed(a_eStageType) is { } eSchedule)
            return Localization.Format(OpensAtKey, strTitle, GetEventStageTime(eSchedule));

        return Localization.Format(MoveKey, strTitle);
    }

    public void Exec()
    {
        if (IsStageLink)
            GoToStage();
        else if (IsShopLink)
            GoToShop();
    }

    /// <summary>Opens the menu of the stage. If the player is not in town, goes there first.</summary>
    public void GoToStage()
    {
        if (Town is { } vTown)
        {
            StageMode.Get(a_eStageType).Visit(vTown);
            vTown.CloseLinkResourcePopup();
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
