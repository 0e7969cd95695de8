namespace Orvane.Game;

/// <summary>The publisher's own sign-in popup. None of its ways is offered yet; a tap is only logged.</summary>
public class KQ_PeltoLoginPopupCtrl : KQ_SimpleComp
{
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
