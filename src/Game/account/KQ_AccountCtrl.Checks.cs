using System.Diagnostics.CodeAnalysis;
using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// What reply handlers check, the boxes they open when a check fails, and the buttons of those boxes.
public partial class KQ_AccountCtrl
{
    private const string RetryKEY = "text_key_ui_popup_retry";
    private const string IgnoreKEY = "text_key_ui_ignore";
    private const string ContinueKEY = "text_key_ui_continue";

    private SceneObject? m_vFullBagBox;
    private SceneObject? m_vSyncBox;
    private Coroutine? m_vSyncing;

    /// <summary>False, with the retry box open, unless the reply arrived and the service processed the call.</summary>
    public bool OnAPI_WWWRESULT_CHECK(
        [NotNullWhen(true)] JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        STEP eSTEP
    ) => PassOrRetry(IsValidReply(vRESULT, bERROR), eSTEP);

    /// <summary>False, with the retry box open, unless the call's own status is 0.</summary>
    public bool OnAPI_RESULT_CHECK([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eSTEP) =>
        PassOrRetry(GetResultCode(vRESULT) == 0, eSTEP);

    public bool OnAPI_UPATE_RESULT_BAD_USER_CHECK(
        [NotNullWhen(true)] JsonNode? vRESULT,
        bool bERROR,
        string? strERROR
    ) => OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE);

    /// <summary>Retry or Ignore, for a request that counts as failed until it is tried again.</summary>
    public void RetryUPDATE(string strMSG, STEP eSTEP, Callback? vCancelDelegate = null)
    {
        m_bAPIResultFail = true;
        var eRetry = StepToRetry(eSTEP);
        Ask(
            strMSG,
            RetryKEY,
            [MoveTo(eRetry)],
            IgnoreKEY,
            [IgnoreCallback(eRetry), vCancelDelegate],
            bSecondGoesOn: true
        );
    }

    /// <summary>Retry or Ignore, for a step of the save; Ignore leaves the account out of sync.</summary>
    public void RetrySAVE(string strMSG, STEP eSTEP) =>
        Ask(strMSG, RetryKEY, [MoveTo(eSTEP)], IgnoreKEY, [MoveTo(Completed)], bSecondGoesOn: true);

    /// <summary>Retry or Quit, for a load that the game cannot do without.</summary>
    public void RetryLOAD(string strMSG, STEP eSTEP) => AskOrQuit(strMSG, RetryKEY, StepToRetry(eSTEP));

    /// <summary>Retry or Ignore, for a load that the game can do without.</summary>
    public void RetryLOAD_UI(string strMSG, STEP eSTEP)
    {
        var eRetry = StepToRetry(eSTEP);
        Ask(strMSG, RetryKEY, [MoveTo(eRetry)], IgnoreKEY, [IgnoreCallback(eRetry)], bSecondGoesOn: true);
    }

    /// <summary>
    /// Moves the step. Ending a run this way gives it up, so the account no longer counts as in sync.
    /// </summary>
    public void ResetSTEP(STEP eSTEP)
    {
        m_eSTEP = eSTEP;
        m_bDBSync &= eSTEP != Completed;
    }

    /// <summary>Presses Retry in an open box, since nobody is left to do it.</summary>
    public void RetryUnasked()
    {
        if (
            m_vQuestion is { Ignore: not null } vAsked
            && vAsked.Box.OrNull()?.Get<KQ_MessageBoxCtrl>().OrNull() is { } vBox
        )
        {
            vBox.OnExcute(vBox.m_vTwoButtonTriggers.At(0).OrNull()?.Owner);
        }
    }

    public void ResetStepSkip() => m_eSTEP = Completed;

    public void ResetNICKNAME(Label? vINPUT)
    {
        m_eSTEP = API_SAVE_NICKNAME;
        m_strNickName = vINPUT.OrNull()?.Text ?? m_strNickName;
    }

    /// <summary>A request made now would go out at once.</summary>
    public bool IsSyncAPI() => m_bDBSync && !m_bAPIProcess;

    /// <summary>A request waits for its turn, also in the moment between two others.</summary>
    public bool HasWaiting => m_iWaiting > 0;

    /// <summary>The player reads that his bag is full.</summary>
    public bool AsksForRoom => m_vFullBagBox.OrNull() is { IsPendingDestroy: false };

    /// <summary>Nothing is on its way, and no run is being closed.</summary>
    public bool IsIdle =>
        !m_bAPIProcess && !m_bAPI_STAGE_RESULT && !m_bAPI_STAGE_RESULT_MISSION && !m_bAPI_PVE_STAGE_RESULT;

    /// <summary>The player is asked whether to load the account again, or it is being loaded for that.</summary>
    private bool IsSyncing => m_vSyncBox.OrNull() is { IsPendingDestroy: false } || m_vSyncing is { IsDone: false };

    /// <summary>
    /// Several requests may be turned away at once, and one question is enough, also while its answer is carried out.
    /// </summary>
    public void PopupSyncAPI()
    {
        if (IsSyncing)
            return;

        var onCancel = CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OnSyncAPICancel));
        m_vSyncBox = OfferOrCancel(Localization.Get("text_key_error_dbsync"), ContinueKEY, nameof(OnSyncAPI), onCancel);
    }

    public void OnSyncAPI() => m_vSyncing = Start(Load(null));

    /// <summary>The update brings an item, and there is no room for one.</summary>
    public bool IsFullInventory(STEP eSTEP) =>
        StepTable.Find(StepRoute.Update, eSTEP)?.BringsItem == true
        && GetCharDB(m_btSlotIndex)?.IsFullInventory() == true;

    /// <summary>
    /// Offers to open the bag, or says what to do in it where it is open. Gives the box, of which there is only one.
    /// </summary>
    /// <param name="iPlaces">Is named from 2 free places on that are needed.</param>
    public SceneObject? PopupFullInventory(int iPlaces = 1)
    {
        if (KQ_GameMGR.a_bConsecutivelyFlag)
        {
            KQ_GameMGR.a_bConsecutivelyFlag = false;
            KQ_AccountMGR.a_inst.a_vContinuityReward = null;
        }

        if (AsksForRoom)
            return m_vFullBagBox;

        if (CurrentScreen is KQ_InventoryUI)
            return m_vFullBagBox = CurrentScreen.ShowMessage(Localization.Get("text_key_error_inven_full_here"));

        var strMSG =
            iPlaces > 1
                ? Localization.Format("text_key_error_inven_places", iPlaces)
                : Localization.Get("text_key_error_inven_full");
        var onCancel = CreateEventDelegate(this, nameof(OnOpenConsecutivelyResult));
        return m_vFullBagBox = OfferOrCancel(strMSG, "text_key_ui_ok", nameof(OnOpenInventory), onCancel);
    }

    [Harmless]
    public void OnOpenInventory() => CurrentScreen?.OpenInventory();

    public void OnOpenConsecutivelyResult() => CurrentScreen?.CheckContinuityExploreRsult();

    // Whoever declines to fetch a change that the service has made is out of sync from then on.
    private Callback? IgnoreCallback(STEP eRetry) =>
        eRetry == API_RELOAD_DATA ? MoveTo(Completed) : CreateEventDelegate(this, nameof(ResetStepSkip));

    private bool PassOrRetry(bool bPassed, STEP eSTEP)
    {
        if (!bPassed)
            RetryUPDATE(ConnectError, eSTEP);

        return bPassed;
    }

    // Dismissing the box counts as Cancel, which is what gives a waiting screen back.
    private SceneObject? OfferOrCancel(string strMSG, string strButtonKEY, string strOperation, Callback? onCancel) =>
        CurrentScreen?.AskToConfirm(strMSG, CreateEventDelegate(this, strOperation), strButtonKEY, onNo: onCancel);

    private static void ShowMessage(string strKEY) => CurrentScreen?.ShowMessage(Localization.Get(strKEY));
}
