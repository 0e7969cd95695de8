using System.Collections.Frozen;
using System.Diagnostics.CodeAnalysis;
using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// Checks for replies, and the questions that the player has to answer if a request fails.
public partial class KQ_AccountCtrl
{
    private const string RetryKEY = "text_key_ui_popup_retry";
    private const string IgnoreKEY = "text_key_ui_ignore";
    private const string ContinueKEY = "text_key_ui_continue";

    /// <summary>
    /// Updates that are sent even if the hero's bag is full. All others are refused then, whether or not they bring an
    /// item.
    /// </summary>
    public static readonly FrozenSet<STEP> SentWithFullBag =
    [
        // These need no room, or make some.
        API_ITEM_GROW,
        API_ITEM_GROW_NEW,
        API_ITEM_SELL,
        API_ITEM_EQUIP,
        API_ITEM_LOCK,
        API_INVEN_LEVELUP,
        API_MISSIONS_UPDATE,
        API_SKILL_EQUIP,
        API_SKILL_LEARN,
        API_SKILL_STATUP,
        API_SHOP_PURCHASE,
        API_CHARACTER_SELECT,
        API_SAVE_CHAR_ANCIENT,
        API_SAVE_ITEM_ANCIENT,
        API_SAVE_RESOURCES_ANCIENT,
        API_SAVE_LIBERATE_ANCIENT,
        API_SAVE_PASSIVE_ANCIENT,
        API_MINI_GAME_CLEAR,
        API_SAVE_MINI_GAME,
        API_SAVE_MERCENARY_POINT,
        // Without these, players would lose what they have earned or paid. Items that don't fit come by mail.
        API_STAGE_RESULT,
        API_STAGE_RESULT_ITEM,
        API_PVE_STAGE_RESULT,
        API_SAVE_STAGERESOURCE,
        API_GUILD_TERRITORY_RESULT,
        API_GUILD_PLUNDER_RESULT,
        API_MELEE_REWARD,
        API_MELEE_POINT_REWARD,
        API_LOAD_RESOURCE,
        API_CHARACTER_REVIVAL,
        API_BOT_RIVIVAL,
        // The opponent is waiting, or the streak is about to end.
        API_1VS1ARENA_START_PAYMENT,
        API_1VS1ARENA_WIN_MAINTAIN,
    ];

    private SceneObject? m_vFullBagBox;

    // The question whether to reload the account, and the reload that the player has agreed to.
    private SceneObject? m_vReloadQuestion;
    private Coroutine? m_vReload;

    /// <summary>
    /// Returns true if the service has replied and could process the request. Otherwise asks the player whether to
    /// retry.
    /// </summary>
    public bool OnAPI_WWWRESULT_CHECK(
        [NotNullWhen(true)] JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        STEP eSTEP
    ) => CheckOrOfferRetry(IsValidReply(vRESULT, bERROR), eSTEP);

    /// <summary>Returns true if the result code is 0. Otherwise asks the player whether to retry.</summary>
    public bool OnAPI_RESULT_CHECK([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eSTEP) =>
        CheckOrOfferRetry(GetResultCode(vRESULT) == 0, eSTEP);

    /// <summary>Like <see cref="OnAPI_RESULT_CHECK"/>, for updates. (It does not check the player.)</summary>
    public bool OnAPI_UPATE_RESULT_BAD_USER_CHECK(
        [NotNullWhen(true)] JsonNode? vRESULT,
        bool bERROR,
        string? strERROR
    ) => OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE);

    /// <summary>
    /// Returns true if the reply to an update is valid. Otherwise asks the player whether to retry or to ignore it.
    /// </summary>
    private bool CheckUpdate([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR) =>
        CheckOrOfferRetry(IsValidReply(vRESULT, bERROR));

    /// <summary>Asks whether to retry or ignore a failed update. It counts as failed until a retry succeeds.</summary>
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
            bClosingMeansSecond: true
        );
    }

    /// <summary>
    /// Asks whether to retry or ignore a failed save. If the player ignores it, the account is out of sync.
    /// </summary>
    public void RetrySAVE(string strMSG, STEP eSTEP) =>
        Ask(strMSG, RetryKEY, [MoveTo(eSTEP)], IgnoreKEY, [MoveTo(Completed)], bClosingMeansSecond: true);

    /// <summary>Asks whether to retry a failed load or to quit. For data that the game needs.</summary>
    public void RetryLOAD(string strMSG, STEP eSTEP) => AskOrQuit(strMSG, RetryKEY, StepToRetry(eSTEP));

    /// <summary>Asks whether to retry or ignore a failed load. For data that the game does not need.</summary>
    public void RetryLOAD_UI(string strMSG, STEP eSTEP)
    {
        var eRetry = StepToRetry(eSTEP);
        Ask(strMSG, RetryKEY, [MoveTo(eRetry)], IgnoreKEY, [IgnoreCallback(eRetry)], bClosingMeansSecond: true);
    }

    /// <summary>
    /// Sets the next step. Buttons of questions call this. <see cref="Completed"/> gives the request up, so that the
    /// account is out of sync.
    /// </summary>
    public void ResetSTEP(STEP eSTEP)
    {
        m_eSTEP = eSTEP;
        if (eSTEP == Completed)
            m_bDBSync = false;
    }

    /// <summary>
    /// Presses Retry in an open question. Used when the game closes, because the player can no longer do it.
    /// </summary>
    public void PressRetryButton()
    {
        if (m_vQuestion is not { Ignore: not null } vQuestion)
            return;

        var vBox = vQuestion.Box.OrNull()?.Get<KQ_MessageBoxCtrl>();
        if (vBox.Exists())
            vBox.OnExcute(vBox.m_vTwoButtonTriggers.At(0).OrNull()?.Owner);
    }

    /// <summary>Ends the request without a retry. The account stays in sync.</summary>
    public void ResetStepSkip() => m_eSTEP = Completed;

    /// <summary>Saves the nickname that the player has entered.</summary>
    public void ResetNICKNAME(Label? vINPUT)
    {
        m_eSTEP = API_SAVE_NICKNAME;
        m_strNickName = vINPUT.OrNull()?.Text ?? m_strNickName;
    }

    /// <summary>Returns true if a new request would be sent at once.</summary>
    public bool IsSyncAPI() => m_bDBSync && !m_bAPIProcess;

    /// <summary>True if requests are waiting until another one has ended.</summary>
    public bool HasWaitingRequests => m_iWaiting > 0;

    /// <summary>True while the player is told that the hero's bag is full.</summary>
    public bool IsFullBagMessageOpen => m_vFullBagBox.OrNull() is { IsPendingDestroy: false };

    /// <summary>True while the bag opens because the player has to make room in it.</summary>
    public bool HasToMakeRoom { get; set; }

    /// <summary>True if no request is running and no stage is being ended.</summary>
    public bool IsIdle =>
        !m_bAPIProcess && !m_bAPI_STAGE_RESULT && !m_bAPI_STAGE_RESULT_MISSION && !m_bAPI_PVE_STAGE_RESULT;

    /// <summary>
    /// Asks whether to load the account again, because the game does not know the result of the last change. Does
    /// nothing if that question is open already, or during the reload.
    /// </summary>
    public void PopupSyncAPI()
    {
        // "IsPendingDestroy" means that the question is closing.
        var isAsking = m_vReloadQuestion.OrNull() is { IsPendingDestroy: false };
        var isReloading = m_vReload is { IsDone: false };
        if (isAsking || isReloading)
            return;

        var onCancel = CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OnSyncAPICancel));
        m_vReloadQuestion = AskOrCancel(
            Localization.Get("text_key_error_dbsync"),
            ContinueKEY,
            nameof(OnSyncAPI),
            onCancel
        );
    }

    /// <summary>Loads the account, and then opens the current menu again, because it shows the old values.</summary>
    public void OnSyncAPI()
    {
        m_vReload = Start(LoadBehindPopup());

        IEnumerator LoadBehindPopup()
        {
            var vScreen = CurrentScreen;
            var vWaitUI = vScreen?.BeginWaitUI(m_strWaitUI);
            yield return Load(CreateEventDelegate(KQ_ResMGR.a_inst, nameof(KQ_ResMGR.ReopenMenu)));
            vScreen.OrNull()?.DestroyUI(vWaitUI);
        }
    }

    /// <summary>Returns true if this update must not be sent, because the hero's bag is full.</summary>
    public bool IsFullInventory(STEP eSTEP) =>
        !SentWithFullBag.Contains(eSTEP) && GetCharDB(m_btSlotIndex)?.IsFullInventory() == true;

    /// <summary>
    /// Tells the player that there is not enough room in the hero's bag, and offers to open it. Returns the message
    /// box, which opens only once.
    /// </summary>
    /// <param name="iSlots">Number of free slots that the player needs.</param>
    public SceneObject? PopupFullInventory(int iSlots = 1)
    {
        // This also ends the automatic repetition of a stage.
        if (KQ_GameMGR.a_bConsecutivelyFlag)
        {
            KQ_GameMGR.a_bConsecutivelyFlag = false;
            KQ_AccountMGR.a_inst.a_vContinuityReward = null;
        }

        if (IsFullBagMessageOpen)
            return m_vFullBagBox;

        var strMessage = Localization.Format("text_key_error_inven_full", iSlots);
        var onCancel = CreateEventDelegate(this, nameof(OnOpenConsecutivelyResult));
        m_vFullBagBox = AskOrCancel(strMessage, "text_key_ui_ok", nameof(OnOpenInventory), onCancel);
        return m_vFullBagBox;
    }

    public void OnOpenInventory()
    {
        HasToMakeRoom = true;
        CurrentScreen?.OpenInventory();
    }

    public void OnOpenConsecutivelyResult() => CurrentScreen?.CheckContinuityExploreRsult();

    /// <summary>
    /// Returns what the Ignore button does. If the service has made a change that the game would have to load, the
    /// account is out of sync after that.
    /// </summary>
    private Callback? IgnoreCallback(STEP eRetry) =>
        eRetry == API_RELOAD_DATA ? MoveTo(Completed) : CreateEventDelegate(this, nameof(ResetStepSkip));

    /// <summary>Returns the result of a check. If it has failed, asks the player whether to retry the update.</summary>
    /// <param name="eSTEP">The step that the retry begins with. Usually an update is repeated as a whole.</param>
    private bool CheckOrOfferRetry(bool bPassed, STEP eSTEP = API_BEGIN_UPDATE)
    {
        if (!bPassed)
            RetryUPDATE(ConnectError, eSTEP);

        return bPassed;
    }

    /// <summary>Asks whether to do something that solves a problem.</summary>
    /// <param name="strOperation">The method of this class that the first button calls.</param>
    /// <param name="onCancel">
    /// Also runs if the question closes without an answer, because a screen may be waiting for it.
    /// </param>
    private SceneObject? AskOrCancel(string strMSG, string strButtonKEY, string strOperation, Callback? onCancel) =>
        CurrentScreen?.AskToConfirm(strMSG, CreateEventDelegate(this, strOperation), strButtonKEY, onNo: onCancel);

    private static void ShowMessage(string strKEY) => CurrentScreen?.ShowMessage(Localization.Get(strKEY));
}
