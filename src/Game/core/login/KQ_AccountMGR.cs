namespace Orvane.Game;

/// <summary>
/// Signs the player in and out. It also keeps data that one scene prepares for the next, such as the settings of a
/// raid.
/// </summary>
/// <remarks>
/// Signing in has two steps: the device proves who the player is with a token (<see cref="ISignIn"/>), and an
/// authentication service exchanges the token for the user id of the account (<see cref="IAuthentication"/>).
/// </remarks>
public partial class KQ_AccountMGR : KQ_SimpleMGR
{
    private const string RetryKEY = "text_key_ui_popup_retry";

    /// <summary>The team of each unit in the room of a live raid, by unit id.</summary>
    public readonly Dictionary<long, byte> m_dicRealTimeRaidConfig = [];

    private Callback? m_onFinish;

    // True once a player has signed out. From then on, the game asks before it signs anybody in.
    private bool m_bSignout;

    // True while the game signs out of a deleted account. The player cannot cancel that.
    private bool m_bAccountDeleted;

    public static KQ_AccountMGR a_inst => KQ_SingletonOBJ<KQ_AccountMGR>.a_inst;

    public KQ_RaidConfig? a_vRaidConfig { get; set; }

    public KQ_ContinuityReward? a_vContinuityReward { get; set; }

    public KQ_TerritoryConfig? a_vTerritoryConfig { get; set; }

    /// <summary>Signs the player in, and then runs <paramref name="onFinish"/>.</summary>
    public void InitMGR(Callback? onFinish)
    {
        m_onFinish = onFinish;
        CheckStatusForInitialize();
    }

    /// <summary>
    /// Signs the player in if this device has an authentication service. Tries to repair the service if it is missing.
    /// </summary>
    public void CheckStatusForInitialize()
    {
        var vService = Device.Current.Authentication;
        if (vService.IsAvailable)
            InitializeFirebase();
        else
            vService.Repair(OnRepairEnded);
    }

    /// <summary>
    /// Signs in at once if the player has signed in on this device before. Asks new players first, and those who have
    /// just signed out.
    /// </summary>
    public void InitializeFirebase()
    {
        var hasSignedInBefore = Account.a_eAccountType != KQ_AccountType.device;
        if (hasSignedInBefore && !m_bSignout)
        {
            GoogleLogin();
            return;
        }

        // This may be another player than before, so forget which tutorials the last one had to do.
        KQ_TutorialMGR.a_inst.ClearFLAGs();
        AskOrQuit(
            Localization.Get("text_key_ui_login_init"),
            "text_key_ui_continue",
            CreateEventDelegate(this, nameof(GoogleLogin))
        );
    }

    public void GoogleLogin() => RunCommand(SignInCommand.SignIn, onSigninSuccess, onSigninFailed);

    public void GoogleLogout() => RunCommand(SignInCommand.SignOut, onSignout, onSignoutFailed);

    public void GoogleRevoke() => RunCommand(SignInCommand.Revoke, onRevoke, onRevokeFailed);

    /// <summary>Exchanges the token of the sign-in for the user id.</summary>
    public void onSigninSuccess(string strToken)
    {
        if (string.IsNullOrEmpty(strToken))
            onSigninFailed("");
        else
            Device.Current.Authentication.SignIn(strToken, HandleSigninResult);
    }

    public void onSigninFailed(string strFault)
    {
        var strReason = string.IsNullOrEmpty(strFault) ? "no reason is given" : strFault;
        Log.Warning($"Nobody could be signed in: {strReason}");
        OfferLoginAgain(FailureText("login", strFault));
    }

    public void onSignout(string strResult)
    {
        m_bSignout = true;
        m_bAccountDeleted = false;
        GoToLogin();
    }

    /// <summary>Offers to try again. The player can also cancel, unless the account was deleted.</summary>
    public void onSignoutFailed(string strFault)
    {
        var strMessage = FailureText("logout", strFault);
        if (!m_bAccountDeleted)
        {
            AskOrCancel(strMessage, nameof(GoogleLogout));
            return;
        }

        var vBox = CurrentScreen?.MessageBox(
            KQ_MBType.OneButton,
            strMessage,
            [RetryKEY],
            [
                [CreateEventDelegate(this, nameof(GoogleLogout))],
            ]
        );
        KQ_MessageBoxCtrl.RequireAnswer(vBox);
    }

    public void onRevoke(string strResult) => onSignout(strResult);

    public void onRevokeFailed(string strFault) =>
        AskOrCancel(FailureText("accountbreak", strFault), nameof(GoogleRevoke));

    /// <summary>Handles the answer of the authentication service.</summary>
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

    /// <summary>
    /// Continues with the account of this user id. If the device has been playing without a sign-in, its account is
    /// first moved to the user id.
    /// </summary>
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

    /// <summary>Remembers the account on this device and ends the sign-in.</summary>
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

    public void SignOutOfDeletedAccount()
    {
        m_bAccountDeleted = true;
        SignoutFirebase();
    }

    public void GoToLogin() =>
        KQ_ResMGR.a_inst.LoadScene("ui_scene_login", "ui_scene_load", strChartData: null, Vector3.Zero, Vector3.Zero);

    /// <summary>
    /// Sets the chapter that a hero has reached. It is the chapter of the stage that follows the last cleared stage.
    /// </summary>
    public void CalcClearStage(KQ_CharacterDB? vCharDB)
    {
        if (vCharDB == null)
            return;

        // The records are in the order of the map, which ends with a stage that has no next one.
        var vCleared = vCharDB.Missions.Where(vRecord => vRecord.IsCleared).Select(vRecord => vRecord.a_vStageData!);
        var vReached = vCleared.FirstOrDefault(vStage => vStage.a_vNext == null) ?? vCleared.LastOrDefault();
        if (vReached != null)
            vCharDB.a_iChapterID = (vReached.a_vNext ?? vReached).a_iChapter;
    }

    private static void RunCommand(SignInCommand eCommand, Action<string> onDone, Action<string> onFailed)
    {
        var strClientID = Device.Current.Settings.SignInClientId;
        Device.Current.SignIn.Execute(strClientID, eCommand, (bDone, strText) =>
        {
            if (bDone)
                onDone(strText);
            else
                onFailed(strText);
        });
    }

    /// <param name="strAction">The part of the text key that names what has failed.</param>
    /// <param name="strFault">The reason, which is shown if there is one.</param>
    private static string FailureText(string strAction, string strFault) =>
        string.IsNullOrEmpty(strFault)
            ? Localization.Get($"text_key_ui_{strAction}_error")
            : Localization.Get($"text_key_ui_{strAction}_faulted") + strFault;

    /// <summary>
    /// Called when the device has tried to repair its authentication service, which was missing. If the service works
    /// now, signs the player in. Otherwise offers to try again.
    /// </summary>
    private void OnRepairEnded()
    {
        if (Device.Current.Authentication.IsAvailable)
        {
            InitializeFirebase();
            return;
        }

        Log.Warning("Nobody can be signed in: this device has no such service.");
        AskOrQuit(
            Localization.Get("text_key_ui_login_error"),
            RetryKEY,
            CreateEventDelegate(this, nameof(InitMGR), [m_onFinish])
        );
    }

    private void OfferLoginAgain(string strMSG) =>
        AskOrQuit(strMSG, RetryKEY, CreateEventDelegate(this, nameof(GoogleLogin)));

    /// <summary>Shows a message that the player can only answer by continuing or by quitting the game.</summary>
    private void AskOrQuit(string strMSG, string strContinueKEY, Callback? onContinue)
    {
        var vScreen = CurrentScreen;
        var onQuit = CreateEventDelegate(vScreen, nameof(KQ_UIBase.QuitApplication));
        var vBox = vScreen?.MessageBox(
            KQ_MBType.TwoButton,
            strMSG,
            [strContinueKEY, "text_key_ui_quit"],
            [
                [onContinue],
                [onQuit],
            ]
        );
        KQ_MessageBoxCtrl.RequireAnswer(vBox);
    }

    /// <summary>Shows a message with the buttons Retry and Cancel.</summary>
    /// <param name="strRetry">The method of this class that Retry calls.</param>
    private void AskOrCancel(string strMSG, string strRetry) =>
        CurrentScreen?.MessageBox(
            KQ_MBType.TwoButton,
            strMSG,
            [RetryKEY, "text_key_ui_cancel"],
            [
                [CreateEventDelegate(this, strRetry)],
            ],
            bTimer: true
        );
}
