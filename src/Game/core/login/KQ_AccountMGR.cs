namespace Orvane.Game;

/// <summary>Signs the player in and out, and keeps what one scene hands to a later one.</summary>
public partial class KQ_AccountMGR : KQ_SimpleMGR
{
    private const string RetryKEY = "text_key_ui_popup_retry";

    /// <summary>The team of every unit in the room of a real-time raid, by unit id.</summary>
    public readonly Dictionary<long, byte> m_dicRealTimeRaidConfig = [];

    private Callback? m_onFinish;

    // Once somebody has signed out, every sign-in of this run asks first.
    private bool m_bSignout;

    // There is nothing to go back to then.
    private bool m_bAccountDeleted;

    public static KQ_AccountMGR a_inst => KQ_SingletonOBJ<KQ_AccountMGR>.a_inst;

    public KQ_RaidConfig? a_vRaidConfig { get; set; }

    public KQ_ContinuityReward? a_vContinuityReward { get; set; }

    public KQ_TerritoryConfig? a_vTerritoryConfig { get; set; }

    /// <summary>Signs in; <paramref name="onFinish"/> runs once the account knows who it is.</summary>
    public void InitMGR(Callback? onFinish)
    {
        m_onFinish = onFinish;
        CheckStatusForInitialize();
    }

    public void CheckStatusForInitialize()
    {
        var vService = Device.Current.Authentication;
        if (vService.IsAvailable)
        {
            InitializeFirebase();
            return;
        }

        vService.Repair(() =>
        {
            if (vService.IsAvailable)
            {
                InitializeFirebase();
            }
            else
            {
                Log.Warning("Nobody can be signed in: this device has no such service.");
                AskOrQuit(
                    Localization.Get("text_key_ui_login_error"),
                    RetryKEY,
                    CreateEventDelegate(this, nameof(InitMGR), [m_onFinish])
                );
            }
        });
    }

    public void InitializeFirebase()
    {
        if (Account.a_eAccountType != KQ_AccountType.device && !m_bSignout)
        {
            GoogleLogin();
            return;
        }

        KQ_TutorialMGR.a_inst.ClearFLAGs();
        AskOrQuit(
            Localization.Get("text_key_ui_login_init"),
            "text_key_ui_continue",
            CreateEventDelegate(this, nameof(GoogleLogin))
        );
    }

    public void GoogleLogin() => Execute(SignInCommand.SignIn, onSigninSuccess, onSigninFailed);

    public void GoogleLogout() => Execute(SignInCommand.SignOut, onSignout, onSignoutFailed);

    public void GoogleRevoke() => Execute(SignInCommand.Revoke, onRevoke, onRevokeFailed);

    public void onSigninSuccess(string strToken)
    {
        if (string.IsNullOrEmpty(strToken))
            onSigninFailed("");
        else
            Device.Current.Authentication.SignIn(strToken, HandleSigninResult);
    }

    public void onSigninFailed(string strFault)
    {
        Log.Warning($"Nobody could be signed in: {(string.IsNullOrEmpty(strFault) ? "no reason is given" : strFault)}");
        OfferLoginAgain(FailureText("login", strFault));
    }

    public void onSignout(string strResult)
    {
        (m_bSignout, m_bAccountDeleted) = (true, false);
        GoToLogin();
    }

    public void onSignoutFailed(string strFault)
    {
        var strMSG = FailureText("logout", strFault);
        if (!m_bAccountDeleted)
        {
            AskOrCancel(strMSG, nameof(GoogleLogout));
        }
        else
        {
            KQ_MessageBoxCtrl.RequireAnswer(
                CurrentScreen?.MessageBox(
                    KQ_MBType.OneButton,
                    strMSG,
                    [RetryKEY],
                    [
                        [CreateEventDelegate(this, nameof(GoogleLogout))],
                    ]
                )
            );
        }
    }

    public void onRevoke(string strResult) => onSignout(strResult);

    public void onRevokeFailed(string strFault) =>
        AskOrCancel(FailureText("accountbreak", strFault), nameof(GoogleRevoke));

    public void HandleSigninResult(AuthenticationResult vResult)
    {
        switch (vResult.Status)
        {
            case AuthenticationStatus.Cancelled:
                OfferLoginAgain(Localization.Get("text_key_ui_login_canceled"));
                break;
            case AuthenticationStatus.Faulted:
                onSigninFailed(vResult.Text);
                break;
            case AuthenticationStatus.Completed:
                FirebaseLoginSuccess(vResult.Text);
                break;
        }
    }

    public void FirebaseLoginSuccess(string strUserID)
    {
        if (Account.a_eAccountType == KQ_AccountType.device)
        {
            Start(Account.DoAPI_CHANGE_ACCID(strUserID, KQ_AccountType.google));
            return;
        }

        Account.a_eAccountType = KQ_AccountType.google;
        Account.a_strAccountID = strUserID;
        Start(OnChangeAccIDCompleted());
    }

    public IEnumerator OnChangeAccIDCompleted()
    {
        yield return null;
        KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        ExecDelegate(m_onFinish);
    }

    public void SignoutFirebase()
    {
        Device.Current.Authentication.SignOut();
        GoogleLogout();
        a_vTerritoryConfig = null;
        a_vRaidConfig = null;
    }

    public void LeaveDeletedAccount()
    {
        m_bAccountDeleted = true;
        SignoutFirebase();
    }

    public void GoToLogin() =>
        KQ_ResMGR.a_inst.LoadScene("ui_scene_login", "ui_scene_load", null, Vector3.Zero, Vector3.Zero);

    /// <summary>
    /// Sets a character's chapter from its cleared mission stages; the last one in the order of the records decides.
    /// </summary>
    public void CalcClearStage(KQ_CharacterDB? vCharDB)
    {
        if (vCharDB == null)
            return;

        foreach (
            var vStage in vCharDB.Missions.Where(vRecord => vRecord.IsCleared).Select(vRecord => vRecord.a_vStageData!)
        )
        {
            vCharDB.a_iChapterID = (vStage.a_vNext ?? vStage).a_iChapter;
            if (vStage.a_vNext == null)
                return;
        }
    }

    private static void Execute(SignInCommand eCommand, Action<string> onDone, Action<string> onFailed) =>
        Device.Current.SignIn.Execute(Device.Current.Settings.SignInClientId, eCommand, (bDone, strText) =>
            (bDone ? onDone : onFailed)(strText)
        );

    private static string FailureText(string strAction, string strFault) =>
        string.IsNullOrEmpty(strFault)
            ? Localization.Get($"text_key_ui_{strAction}_error")
            : Localization.Get($"text_key_ui_{strAction}_faulted") + strFault;

    private void OfferLoginAgain(string strMSG) =>
        AskOrQuit(strMSG, RetryKEY, CreateEventDelegate(this, nameof(GoogleLogin)));

    private void AskOrQuit(string strMSG, string strKEY, Callback? onGoOn)
    {
        var vScreen = CurrentScreen;
        var onQuit = CreateEventDelegate(vScreen, nameof(KQ_UIBase.QuitApplication));
        KQ_MessageBoxCtrl.RequireAnswer(
            vScreen?.MessageBox(
                KQ_MBType.TwoButton,
                strMSG,
                [strKEY, "text_key_ui_quit"],
                [
                    [onGoOn],
                    [onQuit],
                ],
                true
            )
        );
    }

    private void AskOrCancel(string strMSG, string strRetry) =>
        CurrentScreen?.MessageBox(
            KQ_MBType.TwoButton,
            strMSG,
            [RetryKEY, "text_key_ui_cancel"],
            [
                [CreateEventDelegate(this, strRetry)],
            ],
            true
        );
}
