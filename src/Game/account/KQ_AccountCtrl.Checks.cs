using System.Collections.Frozen;
using System.Diagnostics.CodeAnalysis;
using static Orvane.Game.KQ_AccountCtrl.STEP;

namespace Orvane.Game;

// What reply handlers check, the boxes they open when a check fails, and the buttons of those boxes.
public partial class KQ_AccountCtrl
{
    private const string RetryKEY = "text_key_ui_popup_retry";
    private const string IgnoreKEY = "text_key_ui_ignore";
    private const string ContinueKEY = "text_key_ui_continue";

    private static readonly FrozenSet<STEP> StepsThatNeedNoRoom =
    [
        API_ITEM_GROW, API_ITEM_SELL, API_ITEM_EQUIP, API_MISSIONS_UPDATE, API_SKILL_EQUIP, API_SKILL_LEARN, API_SKILL_STATUP,
        API_SHOP_PURCHASE, API_CHARACTER_SELECT, API_INVEN_LEVELUP, API_ITEM_LOCK, API_SAVE_CHAR_ANCIENT, API_SAVE_ITEM_ANCIENT,
        API_SAVE_RESOURCES_ANCIENT, API_SAVE_LIBERATE_ANCIENT, API_SAVE_PASSIVE_ANCIENT, API_ITEM_GROW_NEW, API_MINI_GAME_CLEAR,
        API_SAVE_MINI_GAME, API_SAVE_MERCENARY_POINT, API_SAVE_STAGERESOURCE,
    ];

    /// <summary>False, with the retry box open, unless the reply arrived and the service processed the call.</summary>
    public bool OnAPI_WWWRESULT_CHECK([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eSTEP) =>
        PassOrRetry(IsGoodEnvelope(vRESULT, bERROR), eSTEP);

    /// <summary>False, with the retry box open, unless the call's own status is 0.</summary>
    public bool OnAPI_RESULT_CHECK([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, string? strERROR, STEP eSTEP) =>
        PassOrRetry(ResultOf(vRESULT) == 0, eSTEP);

    public bool OnAPI_UPATE_RESULT_BAD_USER_CHECK([NotNullWhen(true)] JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, API_BEGIN_UPDATE);

    /// <summary>Retry or Ignore, for a request that counts as failed until it is tried again.</summary>
    public void RetryUPDATE(string strMSG, STEP eSTEP, Callback? vCancelDelegate = null)
    {
        m_bAPIResultFail = true;
        var eRetry = StepToRetry(eSTEP);
        Ask(strMSG, RetryKEY, [MoveTo(eRetry)], IgnoreKEY, [IgnoreCallback(eRetry), vCancelDelegate], bSecondGoesOn: true);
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

    /// <summary>Moves the step. Ending a run this way gives it up, so the account no longer counts as in sync.</summary>
    public void ResetSTEP(STEP eSTEP)
    {
        m_eSTEP = eSTEP;
        m_bDBSync &= eSTEP != Completed;
    }

    public void ResetStepSkip() => m_eSTEP = Completed;

    public void ResetNICKNAME(Label? vINPUT)
    {
        m_eSTEP = API_SAVE_NICKNAME;
        m_strNickName = vINPUT.OrNone()?.Text ?? m_strNickName;
    }

    /// <summary>A request made now would go out at once.</summary>
    public bool IsSyncAPI() => m_bDBSync && !m_bAPIProcess;

    public void PopupSyncAPI()
    {
        var onCancel = CreateEventDelegate(KQ_UIBase.a_vCurrentUI, nameof(KQ_UIBase.OnSyncAPICancel));
        OfferOrCancel("text_key_error_dbsync", ContinueKEY, nameof(OnSyncAPI), onCancel);
    }

    public void OnSyncAPI() => Start(Load(null));

    public bool IsFullInventory(STEP eSTEP) => !StepsThatNeedNoRoom.Contains(eSTEP) && GetCharDB(m_btSlotIndex)?.IsFullInventory() == true;

    public void PopupFullInventory()
    {
        if (KQ_GameMGR.a_bConsecutivelyFlag)
        {
            KQ_GameMGR.a_bConsecutivelyFlag = false;
            KQ_AccountMGR.a_inst.a_vContinuityReward = null;
        }

        var onCancel = CreateEventDelegate(this, nameof(OnOpenConsecutivelyResult));
        OfferOrCancel("text_key_error_inven_full", "text_key_ui_ok", nameof(OnOpenInventory), onCancel);
    }

    public void OnOpenInventory() => Screen?.OpenInventory();

    public void OnOpenConsecutivelyResult() => Screen?.CheckContinuityExploreRsult();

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
    private void OfferOrCancel(string strKEY, string strButtonKEY, string strOperation, Callback? onCancel) =>
        Screen?.MessageBox(
            KQ_MBType.TwoButton,
            Localization.Get(strKEY),
            [strButtonKEY, "text_key_ui_cancel"],
            [[CreateEventDelegate(this, strOperation)], [onCancel], [onCancel]]);

    private static void Tell(string strKEY) => Screen?.Tell(Localization.Get(strKEY));
}
