namespace Orvane.Game;

/// <summary>
/// The popup with the publisher's own ways to sign in. None of them works yet: pressing a button only writes to the
/// log.
/// </summary>
public class KQ_PeltoLoginPopupCtrl : KQ_SimpleComp
{
    /// <summary>Handles a click on any of the buttons. Their index tells which one it is.</summary>
    public void OnButtoLogin(KQ_IndexCtrl? vIndex)
    {
        Action? onButton = vIndex.OrNull()?.a_iIndex switch
        {
            1 => OnButtonGoogleLogin,
            2 => OnButtonLineLogin,
            3 => OnButtonTwitterLogin,
            4 => OnButtonGuestLogin,
            _ => null,
        };
        onButton?.Invoke();
    }

    public void OnButtonGoogleLogin() => Log.Info(nameof(OnButtonGoogleLogin));

    public void OnButtonLineLogin() => Log.Info(nameof(OnButtonLineLogin));

    public void OnButtonTwitterLogin() => Log.Info(nameof(OnButtonTwitterLogin));

    public void OnButtonGuestLogin() => Log.Info(nameof(OnButtonGuestLogin));
}
