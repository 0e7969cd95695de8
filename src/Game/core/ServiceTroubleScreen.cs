namespace Orvane.Game;

/// <summary>Tells the player why the local service or the game can't start, and waits for the word to try again.</summary>
public sealed class ServiceTroubleScreen : Component
{
    public const string SceneName = "ui_scene_start_trouble";

    /// <summary>Hidden while the next attempt runs.</summary>
    public SceneObject? m_vBoard;

    /// <summary>What happened and what the player can do.</summary>
    public Label? m_vAdvice;

    /// <summary>The technical reason, for whoever is asked to help.</summary>
    public Label? m_vDetail;

    /// <summary>Tries again as things are.</summary>
    public SceneObject? m_vRetry;

    /// <summary>Takes the place of Retry when there is a spare copy to go back to.</summary>
    public SceneObject? m_vRestore;

    public bool IsAnswered { get; private set; }

    public void Show(string advice, string detail, bool offersRestore)
    {
        m_vAdvice.OrNone()?.Text = advice;
        m_vDetail.OrNone()?.Text = detail;
        m_vRetry.OrNone()?.SetActive(!offersRestore);
        m_vRestore.OrNone()?.SetActive(offersRestore);
    }

    public void GoOn()
    {
        IsAnswered = true;
        m_vBoard.OrNone()?.SetActive(false);
    }

    public void Quit() => Client.Current.RequestQuit();
}
