namespace Orvane.Game;

// Stand-ins. The owner deletes what collides.

// PENDING(shell)
public partial class KQ_UIBase
{
    public SceneObject? MessageBox(KQ_MBType eType, string strMSG, string[]? vKEYs, Callback?[][]? vDelegates, bool bTimer) => null;
    public void EditBox(string strMSG, string strKEY, Callback? vEventOK) { }
    public SceneObject? BeginWaitUI(string strPath) => null;
    public void DoLoginErrorMSG() { }
    public void DoMaintenanceMSG() { }
    public void QuitApplication() { }
    public void OnSyncAPICancel() { }
}

// PENDING(options): the opener and the screen's hooks
public partial class KQ_UIBase
{
    public void OpenInventory() { }
    public void CheckContinuityExploreRsult() { }
    public void ResetMailIcon() { }
    public void RightTopNotify(KQ_RightTopNotify eType, bool bEnable) { }
}

// PENDING(shell)
public partial class KQ_ChattingMGR : KQ_Manager
{
    public static KQ_ChattingMGR a_inst => KQ_SingletonOBJ<KQ_ChattingMGR>.a_inst;
}

// PENDING(account)
public partial class KQ_CharacterUI : KQ_UIBase
{
    public void EnableBackButton(bool bEnable) { }
}
