/*
 * Keeps the shared references by which the openers know whether a popup is already there, and the
 * two helpers that begin and end a popup's life. The getters read their field through OrNone, so
 * callers get a usable controller or null, never a reference to a destroyed one. Setters only
 * store: they neither open the new popup nor destroy the one that was held before. AddPopupAsItIs
 * creates an object and returns its controller, which the caller must store itself, while
 * ClosePopup destroys the object and clears the field in one step.
 */
namespace Orvane.Game;

// The popups of which a screen keeps one at most. Those with a setter are opened, or cleared, by their own feature.
public partial class KQ_UIBase
{
    /// <summary>
    /// A field may still hold a popup that was destroyed without ClosePopup. Code in this class and
    /// its subclasses should therefore test these with Exists or OrNone, and not just compare them
    /// with null.
    /// </summary>
    protected KQ_ContentsMovePopupCtrl? m_vContentsMovePopupCtrl;
    protected KQ_MercenaryRegisterMenuCtrl? m_vMercenaryRegisterMenuCTRL;
    protected KQ_MercenaryExitMenuCtrl? m_vMercenaryExitMenuCTRL;
    protected KQ_MercenaryResultCtrl? m_vMercenaryResultCTRL;
    protected KQ_ChannelChangeCtrl? m_vChannelCTRL;
    protected KQ_TotalRankingCtrl? m_vRankingCTRL;
    protected KQ_EntranceCtrl? m_vEntranceCTRL;
    /// <summary>
    /// CloseMailPreviewCTRL destroys the hint without clearing this, so a value here does not mean
    /// that the hint is showing.
    /// </summary>
    protected KQ_MailPreviewMsgCtrl? m_vMailPreviewCTRL;
    protected KQ_UserItemInfoCtrl? m_vUserItemInfoCTRL;
    protected KQ_LetterBoxCtrl? m_vLetterBoxCTRL;
    protected KQ_MaterialBoxCtrl? m_vMaterialBoxCTRL;
    /// <summary>
    /// Shared by the daily, loop, challenge and attendance popups. A new mission popup replaces the
    /// reference, whereas the attendance popup opens only if no living one is held.
    /// </summary>
    protected KQ_MissionInfoCtrl? m_vMissionCTRL;
    protected KQ_SettingMenuCtrl? m_vSettingMenuCTRL;
    protected KQ_SettingCtrl? m_vSettingCTRL;
    protected KQ_SettingLanguageCtrl? m_vSettingLanguageCTRL;
    protected KQ_ArchivePopupCtrl? m_vArchiveCTRL;
    /// <summary>
    /// Not filled by OpenChattingCTRL, which only creates the object.
    /// </summary>
    protected KQ_ChatCtrl? m_vChattingCTRL;
    protected KQ_SendItemtoPlayerCtrl? m_SendGoldCTRL;
    /// <summary>
    /// Lives together with m_vLetterBoxCTRL: it is opened only while the letter box exists, and its
    /// exit callback leads back there.
    /// </summary>
    protected KQ_RecevieItemToPlayerConfirmCtrl? m_vReceiveGoldCTRL;
    protected KQ_MysteryBoxCtrl? m_vMysteryBoxCTRL;
    protected KQ_GuildInfoPopupCtrl? m_vGuildInfoCTRL;
    protected KQ_GuildWarResultCtrl? m_vGuildWarResultCTRL;
    protected KQ_GuildPlunderPopupCtrl? m_vPlunderMgrCTRL;
    protected KQ_SculptureExplanCtrl? m_vSculptureExplanCTRL;
    protected KQ_ADScreenCtrl? m_vADScreenCTRL;
    protected KQ_ChannelWaitingCtrl? m_vChannelWaitingCTRL;
    protected KQ_ContinuityExploreResultCtrl? m_vContinuityExploreResultCTRL;
    protected KQ_ReinforceDirectCtrl? m_vReinforceDirectCtrl;
    protected KQ_RaidSelecterCtrl? m_vRaidSelectCTRL;
    protected KQ_ReinforceGainListCtrl? m_vReinforceGainListCtrl;
    protected KQ_AncientForcePopupCtrl? m_vAncientForcePopupCTRL;
    protected KQ_UpgradeStoneSelectorCtrl? m_vUpgradeStoneSelectorCTRL;
    protected KQ_AutoSellPopupCtrl? m_vSuppressionAutoSellSetCTRL;
    protected KQ_GuildTeamInfoPopupCtrl? m_vGuildTeamInfoPopupCtrl;
    protected KQ_GuildWarStatePopupCtrl? m_vGuildWarStatePopupCtrl;
    protected KQ_ExtraRewardPopupCtrl? m_vExtraRewardPopupCtrl;
    protected KQ_ContentsRewardPopupCtrl? m_vContentsRewardPopupCtrl;
    protected KQ_AncientTributeSelectorCtrl? m_vAncientTributeSelectorCtrl;
    protected KQ_MiniGameCtrl? m_vMiniGameCtrl;
    /// <summary>
    /// Hangs under the parent given to CreateBuffRoot and not under m_vPopupUIs, where the popups
    /// go by default.
    /// </summary>
    protected KQ_BuffItemsCtrl? m_vBuffRoot;
    protected KQ_ChallengeLevelPopupCtrl? m_vChallengeLevelPopupCtrl;

    public KQ_ContentsMovePopupCtrl? a_vContentsMovePopupCtrl
    {
        get => m_vContentsMovePopupCtrl.OrNone();
        // Replacing a popup that is still open only drops the reference, so close the old one
        // first if it should leave the screen.
        set => m_vContentsMovePopupCtrl = value;
    }

    /// <summary>
    /// Has no setter: code outside the class family opens this through OpenMercenaryRegisterMenu
    /// and closes it through OnCloseMercenaryRegisterMenu.
    /// </summary>
    public KQ_MercenaryRegisterMenuCtrl? a_vMercenaryRegisterMenuCTRL => m_vMercenaryRegisterMenuCTRL.OrNone();

    /// <summary>
    /// Reads m_vRankingCTRL, whichever of OpenTotalRanking and SelectOpenTotalRanking filled it.
    /// </summary>
    public KQ_TotalRankingCtrl? a_vTotalRankingCTRL => m_vRankingCTRL.OrNone();

    public KQ_UserItemInfoCtrl? a_vUserItemInfoCTRL { get => m_vUserItemInfoCTRL.OrNone(); set => m_vUserItemInfoCTRL = value; }

    /// <summary>
    /// Not null does not mean visible: while a gift of gold is being confirmed, the letter box is
    /// disabled but still held here.
    /// </summary>
    public KQ_LetterBoxCtrl? a_vLetterBoxCTRL => m_vLetterBoxCTRL.OrNone();

    /// <summary>
    /// Setting null lets OpenAttendPopup open again, but leaves a popup that is still on screen out
    /// of reach of OnCloseAttendPopup.
    /// </summary>
    public KQ_MissionInfoCtrl? a_vMissionCTRL { get => m_vMissionCTRL.OrNone(); set => m_vMissionCTRL = value; }

    public KQ_SettingLanguageCtrl? a_vSettingLanguageCTRL { get => m_vSettingLanguageCTRL.OrNone(); set => m_vSettingLanguageCTRL = value; }

    public KQ_ChatCtrl? a_vChattingCTRL { get => m_vChattingCTRL.OrNone(); set => m_vChattingCTRL = value; }

    public KQ_SendItemtoPlayerCtrl? a_SendGoldCTRL => m_SendGoldCTRL.OrNone();

    public KQ_RecevieItemToPlayerConfirmCtrl? a_vReceiveGoldCTRL => m_vReceiveGoldCTRL.OrNone();

    public KQ_MysteryBoxCtrl? a_vMysteryBoxCTRL { get => m_vMysteryBoxCTRL.OrNone(); set => m_vMysteryBoxCTRL = value; }

    public KQ_GuildInfoPopupCtrl? a_vGuildInfoCTRL { get => m_vGuildInfoCTRL.OrNone(); set => m_vGuildInfoCTRL = value; }

    /// <summary>
    /// Stands for the result popup in m_vGuildWarResultCTRL; the popup with the state of the war
    /// has its own property, a_vGuildWarStatePopupCtrl.
    /// </summary>
    public KQ_GuildWarResultCtrl? a_vGuildWarPopupCTRL { get => m_vGuildWarResultCTRL.OrNone(); set => m_vGuildWarResultCTRL = value; }

    public KQ_GuildPlunderPopupCtrl? a_vPlunderMgrCTRL { get => m_vPlunderMgrCTRL.OrNone(); set => m_vPlunderMgrCTRL = value; }

    /// <summary>
    /// OnOpenSculptureExplanCTRL reads this getter to choose between reusing and creating, so a
    /// value set here is the popup that it fills next.
    /// </summary>
    public KQ_SculptureExplanCtrl? a_vSculptureExplanCTRL { get => m_vSculptureExplanCTRL.OrNone(); set => m_vSculptureExplanCTRL = value; }

    public KQ_ADScreenCtrl? a_vADScreenCTRL { get => m_vADScreenCTRL.OrNone(); set => m_vADScreenCTRL = value; }

    public KQ_ChannelWaitingCtrl? a_vChannelWaitingCTRL { get => m_vChannelWaitingCTRL.OrNone(); set => m_vChannelWaitingCTRL = value; }

    public KQ_ReinforceDirectCtrl? a_vReinforceDirectCtrl { get => m_vReinforceDirectCtrl.OrNone(); set => m_vReinforceDirectCtrl = value; }

    public KQ_RaidSelecterCtrl? a_vRaidSelectCTRL => m_vRaidSelectCTRL.OrNone();

    public KQ_ReinforceGainListCtrl? a_vReinforceGainListCtrl
    {
        get => m_vReinforceGainListCtrl.OrNone();
        set => m_vReinforceGainListCtrl = value;
    }

    public KQ_AncientForcePopupCtrl? a_vAncientForcePopupCTRL
    {
        get => m_vAncientForcePopupCTRL.OrNone();
        set => m_vAncientForcePopupCTRL = value;
    }

    public KQ_UpgradeStoneSelectorCtrl? a_vUpgradeStoneSelectorCTRL
    {
        get => m_vUpgradeStoneSelectorCTRL.OrNone();
        set => m_vUpgradeStoneSelectorCTRL = value;
    }

    public KQ_GuildTeamInfoPopupCtrl? a_vGuildTeamInfoPopupCtrl
    {
        get => m_vGuildTeamInfoPopupCtrl.OrNone();
        set => m_vGuildTeamInfoPopupCtrl = value;
    }

    public KQ_GuildWarStatePopupCtrl? a_vGuildWarStatePopupCtrl
    {
        get => m_vGuildWarStatePopupCtrl.OrNone();
        set => m_vGuildWarStatePopupCtrl = value;
    }

    public KQ_ContentsRewardPopupCtrl? a_vContentsRewardPopupCtrl
    {
        get => m_vContentsRewardPopupCtrl.OrNone();
        set => m_vContentsRewardPopupCtrl = value;
    }

    public KQ_MiniGameCtrl? a_vMiniGameCtrl { get => m_vMiniGameCtrl.OrNone(); set => m_vMiniGameCtrl = value; }

    /// <summary>
    /// Null until CreateBuffRoot has been called with an existing parent.
    /// </summary>
    public KQ_BuffItemsCtrl? a_vBuffRoot => m_vBuffRoot.OrNone();

    public KQ_ChallengeLevelPopupCtrl? a_vChallengeLevelPopupCtrl => m_vChallengeLevelPopupCtrl.OrNone();

    /// <summary>Destroys the popup, if it is open, and forgets it.</summary>
    protected void ClosePopup<T>(ref T? vCtrl) where T : Component
    {
        // OrNone comes first so that Owner is not read from a destroyed controller.
        DestroyUI(vCtrl.OrNone()?.Owner);
        // The ref parameter makes this clear the caller's own field. Callers must pass the field,
        // as C# does not accept these properties by ref.
        vCtrl = null;
    }

    /// <summary>Unlike <see cref="AddPopup"/>, this leaves an object that lacks the controller standing.</summary>
    private T? AddPopupAsItIs<T>(string strPath, SceneObject? vParent = null) where T : Component =>
        AddDynamicUI(strPath, vParent.OrNone() ?? m_vPopupUIs).OrNone()?.Get<T>();
}
