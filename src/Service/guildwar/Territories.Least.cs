namespace Orvane.Service;

internal static class Territories
{
    /// <summary>No guild holds a territory yet. The window of the trials asks this of every player.</summary>
    [Answers(KQ_API.kq_guild_load_territoryinfo)]
    public static Reply Load(WebCall call)
    {
        Account.Of(call, "lAccountNo");
        return new Reply().Table();
    }
}
