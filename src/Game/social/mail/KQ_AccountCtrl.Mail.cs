namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    private const int MailGone = -3,
        NoRoomForMail = -4,
        MailForAnotherHero = -6,
        NoOdinForFee = -18,
        LevelTooLowToSend = -10;

    public IEnumerator DoAPI_LOAD_MAIL(Callback? onFinish) => LoadBehindWaitPopup(STEP.API_LOAD_MAIL, onFinish);

    public void OnAPI_LOAD_MAIL(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        if (!CheckOptionalLoad(vRESULT, bERROR, STEP.API_LOAD_MAIL))
            return;

        if (GetResultCode(vRESULT) == 0)
            KQ_MailMGR.a_inst.LoadMailData(vRESULT["table1"]);

        m_eSTEP = STEP.Completed;
    }

    /// <summary>Collects the mail manager's selection. <paramref name="onFinish"/> runs only if something was
    /// collected.</summary>
    public IEnumerator DoAPI_MAIL_GETREWARD(KQ_LetterBoxCtrl? vLetterBox, Callback? onFinish)
    {
        var vMails = KQ_MailMGR.a_inst;
        if (vMails.a_lSelectedGUIDs.Count == 0)
            yield break;

        var vDATA = JsonNode.Array(
            vMails.a_lSelectedGUIDs.Select(lGUID =>
            {
                var vRow = JsonNode.Object();
                object[] vValues =
                [
                    Device.Current.Id,
                    m_lSerialNO,
                    GetCharacterDB()?.a_lSerialNO ?? 0,
                    lGUID,
                    vMails.a_iSelectID,
                ];
                foreach (var (iPlace, vValue) in vValues.Index())
                    KQ_JSONCtrl.SetString(vRow, $"v{iPlace + 2}", FieldText.Format(vValue));
                return vRow;
            })
        );
        vMails.a_vResultMailGUID.Clear();

        // What follows runs on the account: the caller may be a popup that closes meanwhile.
        var onCollected = CreateEventDelegate(this, nameof(PresentMail), vLetterBox, onFinish);
        yield return APIUpdate(STEP.API_MAIL_GETREWARD, onCollected, Uri.EscapeDataString(vDATA.ToString()));
    }

    public void OnAPI_MAIL_GETREWARD(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var vMails = KQ_MailMGR.a_inst;
        vMails.a_vResultMailGUID.Clear();
        vMails.a_dicResultResources.Clear();
        vMails.a_vResultItemGUID.Clear();
        vMails.a_strRefusal = "";
        var vParts = IsValidReply(vRESULT, bERROR) ? vRESULT.Rows("DATA") : [];
        if (!PassOrRetry(vParts.Count > 0, STEP.API_BEGIN_UPDATE))
            return;

        foreach (var (iPlace, vPart) in vParts.Index())
        {
            var iResult = IsValidReply(vPart, false) ? GetResultCode(vPart) : -1;
            if (!PassOrRetry(iResult is not (-1 or -2), STEP.API_BEGIN_UPDATE))
                return;
            if (iResult >= 0)
                ApplyCollectedMail(vPart);
            else
                vMails.a_strRefusal = DescribeMailRefusal(iResult);
            if (iResult == MailGone)
                vMails.DeleteMail(vMails.a_lSelectedGUIDs.ElementAtOrDefault(iPlace));
        }

        vMails.a_lSelectedGUIDs.Clear();
        vMails.a_vResultMailGUID.ForEach(vMails.DeleteMail);
        m_bAPIResultFail = vMails.a_vResultMailGUID.Count == 0 && vMails.a_strRefusal != "";
        m_eSTEP = m_bAPIResultFail ? STEP.Completed : STEP.Next;
        if (m_bAPIResultFail)
            ShowMessage(vMails.a_strRefusal);
    }

    /// <param name="onFinish">Gets the array of <see cref="KQ_FriendRequestResponse"/>, once for each game database
    /// that answers.</param>
    public IEnumerator DoAPI_LOAD_SENDGOLD_TARGETS(
        [CallbackArguments(typeof(KQ_FriendRequestResponse[]))] Callback? onFinish
    ) => LoadStepFromAPI(STEP.API_LOAD_SENDGOLD_TARGETS, null, m_strGameDB, m_lSerialNO, onFinish);

    public void OnAPI_LOAD_SENDGOLD_TARGETS(JsonNode? vRESULT, bool bERROR, string? strERROR, Callback? onFinish) =>
        Reply(vRESULT, bERROR)
            .MustSucceed()
            .Apply(vReply =>
            {
                var vTargets = PlayersOf(vReply, "table0").ToArray();
                onFinish?.SetValue(0, vTargets);
                Start(UpdateSendGoldTargetInfo(vTargets.Select(vTarget => vTarget.a_iGameDB), onFinish));
            });

    public IEnumerator UpdateSendGoldTargetInfo(IEnumerable<int> vGAMEDBs, Callback? onFinish)
    {
        foreach (var iGameDB in vGAMEDBs.Distinct().ToArray())
        {
            yield return AskForTail(
                KQ_API.kq_load_sendgold_target_info,
                iGameDB,
                0,
                nameof(OnAPI_LOAD_SENDGOLD_TARGET_INFO),
                onFinish
            );
        }
    }

    public void OnAPI_LOAD_SENDGOLD_TARGET_INFO(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        Callback? onFinish = null,
        Callback? onRetry = null
    )
    {
        if (ReadTail(vRESULT, bERROR, onRetry) is not { } vTail)
            return;

        var vTargets = onFinish?.Values.ElementAtOrDefault(0) as KQ_FriendRequestResponse[] ?? [];
        foreach (var (lNo, lExp, eClass) in vTail)
            _ = vTargets.Any(vTarget => vTarget.CanUpdateTailInfo(lNo, lExp, eClass));
        ExecDelegate(onFinish);
    }

    /// <param name="onFinish">Gets an array that holds the hit.</param>
    public IEnumerator DoAPI_LOAD_SENDGOLD_TARGET_SEARCH(
        string strGameDB,
        string strName,
        [CallbackArguments(typeof(KQ_FriendRequestResponse[]))] Callback? onFinish
    ) =>
        LoadStepFromAPI(STEP.API_LOAD_SENDGOLD_TARGET_SEARCH, null, strGameDB, Uri.EscapeDataString(strName), onFinish);

    public void OnAPI_LOAD_SENDGOLD_TARGET_SEARCH(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iGameDB,
        string strName,
        Callback? onFinish
    ) =>
        Reply(vRESULT, bERROR)
            .Apply(vReply => OnSendGoldTargetFound(vReply, bERROR, strERROR, iGameDB, strName, onFinish));

    /// <param name="lMailNo">The mail that is being returned; 0 for new gold.</param>
    public IEnumerator DoAPI_SEND_GOLD(
        KQ_MailType eMailType,
        string strMailType,
        long lReceiveAccNo,
        string strTitle,
        string strMessage,
        int iResourceID,
        int iShopID,
        int iCount,
        long lMailNo,
        Callback? onFinish
    ) =>
        APIUpdate(
            STEP.API_SEND_GOLD,
            onFinish,
            m_strGameDB,
            m_lSerialNO,
            (byte)eMailType,
            Uri.EscapeDataString(strMailType),
            lReceiveAccNo,
            Uri.EscapeDataString(strTitle),
            Uri.EscapeDataString(strMessage),
            iResourceID,
            iShopID,
            iCount,
            lMailNo
        );

    public void OnAPI_SEND_GOLD(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .SuppressErrors()
            .OnError(LevelTooLowToSend, () =>
                CurrentScreen?.ShowBriefMessage(
                    Localization.Format("text_key_ui_send_gold_minimum_level", KQ_FormulaData.GetSendGoldMinimumLevel())
                )
            )
            .Apply(vReply => OnAPI_RESOURCE_UPDATE(vReply["table1"]));

    private static string DescribeMailRefusal(int iResult) =>
        iResult switch
        {
            MailGone => Localization.Get("text_key_mail_gone"),
            NoRoomForMail => Localization.Get("text_key_mail_no_room"),
            MailForAnotherHero => Localization.Get("text_key_mail_other_hero"),
            NoOdinForFee => Localization.Get("text_key_error_odin_shortage"),
            _ => Localization.Format("text_key_error_refused", iResult),
        };

    private void ApplyCollectedMail(JsonNode vPart)
    {
        var vMails = KQ_MailMGR.a_inst;
        foreach (var vGain in vPart.Rows("table1"))
        {
            var eType = (KQ_ResourceType)KQ_JSONCtrl.GetINT(vGain, "Type");
            if (eType > 0 && vMails.ContainsMail(KQ_JSONCtrl.GetLONG(vGain, "GUID")))
            {
                vMails.a_dicResultResources[eType] =
                    vMails.a_dicResultResources.GetValueOrDefault(eType) + KQ_JSONCtrl.GetLONG(vGain, "Count");
            }
        }

        if (vPart.Rows("table2").Count > 0)
            OnAPI_ITEM_ADD(vPart["table2"], false, null, STEP.API_BEGIN_UPDATE);
        vMails.a_vResultItemGUID.AddRange(vPart.Rows("table2").Select(vRow => KQ_JSONCtrl.GetLONG(vRow, "GUID")));
        vMails.a_vResultMailGUID.AddRange(vPart.Rows("table3").Select(vRow => KQ_JSONCtrl.GetLONG(vRow, "GUID")));
        OnAPI_RESOURCE_UPDATE(vPart["table4"]);
    }

    private IEnumerator PresentMail(KQ_LetterBoxCtrl? vLetterBox, Callback? onFinish)
    {
        KQ_MissionMGR.a_inst.ProgressMission();
        yield return DoAPI_MISSIONS_UPDATE(null);

        var iItems = KQ_MailMGR.a_inst.a_vResultItemGUID.Count;
        if (
            iItems == 0
            || !KQ_ShopResultItemCtrl
                .Open(KQ_RewardType.Mail, SHOW_ACTION_TYPE.Pick, iItems, vCards => vCards.a_vMailCtrl = vLetterBox)
                .Exists()
        )
        {
            KQ_MailMGR.a_inst.ResetGetRewardApiResult();
            vLetterBox.OrNull()?.OnGetMailRewardComplete();
        }

        ExecDelegate(onFinish);
    }

    private void OnSendGoldTargetFound(
        JsonNode? vRESULT,
        bool bERROR,
        string? strERROR,
        int iAskedDB,
        string strName,
        Callback? onFinish
    )
    {
        if (!IsValidReply(vRESULT, bERROR) || vRESULT["table0"]?[0] is not { } vRow)
            return;

        if (KQ_JSONCtrl.GetLONG(vRow, "Account No") <= 0)
        {
            CurrentScreen?.ShowBriefMessage(Localization.Get("text_key_not_found_friend"));
        }
        else if (KQ_JSONCtrl.GetINT(vRow, "Game DB") is var iGameDB && iGameDB != iAskedDB)
        {
            var onReply = CreateEventDelegate(
                this,
                nameof(OnSendGoldTargetFound),
                null,
                false,
                null,
                iGameDB,
                strName,
                onFinish
            );
            Start(KQ_APICtrl.ExecAPI(KQ_API.kq_load_sendgold_target_search, onReply, $"{iGameDB}", strName));
        }
        else
        {
            onFinish?.SetValue(
                0,
                new[] { KQ_FriendRequestResponse.Found(vRow, iGameDB, Uri.UnescapeDataString(strName)) }
            );
            ExecDelegate(onFinish);
        }
    }
}
