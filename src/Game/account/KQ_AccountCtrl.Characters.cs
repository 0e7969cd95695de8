namespace Orvane.Game;

// The calls that change which characters, or which identity, the account has.
public partial class KQ_AccountCtrl
{
    /// <summary>Creates the character of a slot, which the caller has made the current one.</summary>
    public IEnumerator DoAPI_CREATE_CHAR(
        byte btSlot,
        KQ_InfluenceType eInfluence,
        KQ_ElementType eElement,
        Callback? onFinish
    ) =>
        APIUpdate(
            STEP.API_CREATE_CHAR,
            onFinish,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            btSlot,
            (byte)eInfluence,
            (int)eElement
        );

    /// <summary>Fetches the account's tables again, now with the gear and skills of the new character.</summary>
    public IEnumerator DoAPI_CREATE_CHAR_LOAD_DATA(Callback? vResponse) =>
        LoadFromAPI(STEP.API_CREATE_CHAR_LOAD_DATA, null, [vResponse]);

    public IEnumerator DoAPI_CHARACTER_SELECT(byte btSlot, Callback? onFinish) =>
        APIUpdate(STEP.API_CHARACTER_SELECT, onFinish, m_strGameDB, Device.Current.Id, m_lSerialNO, btSlot);

    /// <summary>Deletes the account and then signs the player out.</summary>
    public IEnumerator DoAPI_DELETE_ACCOUNT()
    {
        var bWasInSync = m_bDBSync;
        var onDeleted = CreateEventDelegate(KQ_AccountMGR.a_inst, nameof(KQ_AccountMGR.LeaveDeletedAccount));
        yield return APIUpdate(STEP.API_DELETE_ACCOUNT, onDeleted, m_lSerialNO);

        // The answer never came, and only a new login can tell whether the account is still there.
        if (bWasInSync && !m_bDBSync)
            KQ_AccountMGR.a_inst.GoToLogin();
    }

    /// <summary>
    /// Moves the account from the device's id to the id of a sign-in, and then lets the sign-in finish.
    /// </summary>
    public IEnumerator DoAPI_CHANGE_ACCID(string strNewID, KQ_AccountType eNewType)
    {
        var vChange = RunLoad(
            StepRoute.Direct,
            STEP.API_CHANGE_ACCID,
            null,
            Uri.EscapeDataString(strNewID),
            (byte)eNewType
        );
        yield return StartGated(vChange, () =>
        {
            if (!m_bAbandoned)
                Start(KQ_AccountMGR.a_inst.OnChangeAccIDCompleted());
        });
    }

    public void OnAPI_CREATE_CHAR(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE))
            return;

        var lSerialNO = KQ_JSONCtrl.GetLONG(vRESULT["table0"]?[0], "SerialNo");
        m_bAPIResultFail = GetResultCode(vRESULT, 0) < 0 || lSerialNO == 0;
        if (m_bAPIResultFail)
            ShowMessage("text_key_ui_create_char_refused");
        else
            (GetCharacterDB()!.a_lSerialNO, m_btSlotOnRecord) = (lSerialNO, m_btSlotIndex);

        m_eSTEP = STEP.Completed;
    }

    public void OnAPI_CREATE_CHAR_LOAD_DATA(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? vResponse)
    {
        if (ReadTablePairs(vRESULT, bERROR, STEP.API_CREATE_CHAR_LOAD_DATA))
        {
            m_eSTEP = STEP.Completed;
            UpdateSTATs();
            ExecDelegate(vResponse);
        }
    }

    public void OnAPI_CHARACTER_SELECT(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (
            !OnAPI_WWWRESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE)
            || !OnAPI_RESULT_CHECK(vRESULT, bERROR, strERROR, STEP.API_BEGIN_UPDATE)
        )
        {
            ReleaseBackButton();
            return;
        }

        m_btSlotIndex = m_btSlotOnRecord = KQ_JSONCtrl.GetBYTE(vRESULT["table1"]?[0], m_strSlotIndex, m_btSlotIndex);
        m_eSTEP = STEP.Next;
    }

    public void OnAPI_DELETE_ACCOUNT(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR).Refuse(-1, "text_key_cannot_delete_account_guild_master").RetryOtherCodes().Apply();

    public void OnAPI_CHANGE_ACCID(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!IsValidReply(vRESULT, bERROR) || GetResultCode(vRESULT) != 0)
        {
            RetryLOAD(Localization.Get("text_key_ui_login_error"), STEP.API_CHANGE_ACCID);
            return;
        }

        var vRow = vRESULT["table0"]?[0];
        m_eAccountType = (KQ_AccountType)KQ_JSONCtrl.GetBYTE(vRow, "Account Type");
        a_strAccountID = KQ_JSONCtrl.Get(vRow, "Account ID", "");
        m_eSTEP = STEP.Completed;
    }

    private static void ReleaseBackButton() => (CurrentScreen as KQ_CharacterUI).OrNull()?.EnableBackButton(true);
}
