namespace Orvane.Game;

/// <summary>What the back button needs to know of the ancient force screen.</summary>
public interface IAncientForceViews
{
    /// <summary>Whether the screen has both its skill panel and its item list, and one of them is not active.</summary>
    bool a_bShowsInnerView { get; }

    /// <summary>Closes the inner view.</summary>
    void CheckBackButton();
}
