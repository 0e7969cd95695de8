namespace Orvane.Service;

/// <summary>The shop. Nothing is for sale yet, so the catalogue is empty.</summary>
internal static class ShopCalls
{
    [Answers(KQ_API.kq_load_shop)]
    public static Reply LoadCatalogue(WebCall call)
    {
        Account.Of(call);
        return new Reply().Table();
    }

    /// <summary>The town's advertisements, of which there are none, and the time.</summary>
    [Answers(KQ_API.kq_load_button_img)]
    public static Reply LoadTownPictures(WebCall call) => Reply.Bare().Table().Table(new Row { ["Now"] = call.Now });
}
