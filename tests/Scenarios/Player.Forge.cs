using System.Text;

namespace Orvane.Scenarios;

public partial class Player
{
    /// <summary>Changes the service's replies to a call before the current player receives them.</summary>
    public static void ChangeReplies(KQ_API call, Action<JsonNode> change)
    {
        var send = Web.Transport;
        Web.Transport = async (request, abort) =>
        {
            byte[] body = await send(request, abort).ConfigureAwait(false);
            bool isOtherCall = !request.Address.Contains($"/{CallTable.NameOf(call)}.html");
            if (isOtherCall)
                return body;

            var reply = JsonNode.Parse(Encoding.UTF8.GetString(body))!;
            change(reply);
            return Encoding.UTF8.GetBytes(reply.ToString());
        };
    }
}
