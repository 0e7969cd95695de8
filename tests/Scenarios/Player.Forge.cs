using System.Text;

namespace Orvane.Scenarios;

public partial class Player
{
    /// <summary>Changes the service's replies to a call before the current player receives them.</summary>
    public static void Forge(KQ_API call, Action<JsonNode> change)
    {
        var honest = Web.Transport;
        Web.Transport = async (request, abort) =>
        {
            byte[] answer = await honest(request, abort).ConfigureAwait(false);
            if (!request.Address.Contains($"/{CallTable.NameOf(call)}.html"))
                return answer;
            var reply = JsonNode.Parse(Encoding.UTF8.GetString(answer))!;
            change(reply);
            return Encoding.UTF8.GetBytes(reply.ToString());
        };
    }
}
