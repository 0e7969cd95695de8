using System.ComponentModel;
using System.Net;
using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks <c>static string? Raise(LocalService service, Account nickname, int level)</c> as the order "raise NICKNAME
/// LEVEL". Words become texts, numbers, enumerations or the account of that nickname. It returns the answer, or null
/// for words that make no sense.
/// </summary>
[AttributeUsage(AttributeTargets.Method)]
public sealed class ServiceCommandAttribute(string help) : Attribute
{
    public string Help => help;
}

/// <summary>What a developer can tell the running service from outside, to watch the game cope with it.</summary>
public static class ServiceCommands
{
    public const string Done = "Done.";

    private static readonly Dictionary<string, (MethodInfo Method, ServiceCommandAttribute Mark)> Known =
        AttributeScanner.Methods<ServiceCommandAttribute>().ToDictionary(found => found.Method.Name.ToLowerInvariant());

    /// <summary>Hands an order to the service that runs on a data folder, and returns its answer.</summary>
    /// <exception cref="FormatException">There is no such order.</exception>
    /// <exception cref="IOException">No service runs there, or it could not do that.</exception>
    public static string Send(string dataFolder, string order) =>
        Send(dataFolder, ServiceProcess.ReadPorts(dataFolder).Web, order);

    public static string Send(string dataFolder, int port, string order)
    {
        using var http = new HttpClient(new SocketsHttpHandler { UseProxy = false });
        using var request = new HttpRequestMessage(
            HttpMethod.Post,
            $"http://{LocalService.Host}:{port}{WebServer.OrderPath}?words={Uri.EscapeDataString(order)}"
        );
        request.Headers.Add(WebServer.FolderHeader, Uri.EscapeDataString(Path.GetFullPath(dataFolder)));
        try
        {
            using var response = http.Send(request);
            using var answer = new StreamReader(response.Content.ReadAsStream());
            string text = answer.ReadToEnd();
            return response.StatusCode switch
            {
                HttpStatusCode.OK => text,
                HttpStatusCode.BadRequest => throw new FormatException($"The service knows no order \"{order}\"."),
                HttpStatusCode.InternalServerError => throw new IOException($"The service could not do that. {text}"),
                _ => throw Missing(),
            };
        }
        catch (HttpRequestException)
        {
            throw Missing();
        }
        catch (TaskCanceledException)
        {
            throw new IOException(
                $"The service in {dataFolder} has not answered for {http.Timeout.TotalSeconds} seconds."
            );
        }

        IOException Missing() => new($"No service runs in {dataFolder}. Start the game first.");
    }

    /// <summary>For the rules thread. Null when there is no such order.</summary>
    public static string? Execute(LocalService service, string order)
    {
        if (
            order.Split(' ', StringSplitOptions.RemoveEmptyEntries) is not [var name, .. var words]
            || !Known.TryGetValue(name, out var known)
        )
        {
            return null;
        }
        var parameters = known.Method.GetParameters()[1..];
        // A last parameter that is a text takes the rest of the line.
        if (parameters is [.., var last] && last.ParameterType == typeof(string) && words.Length > parameters.Length)
            words = [.. words[..(parameters.Length - 1)], string.Join(' ', words[(parameters.Length - 1)..])];
        if (words.Length > parameters.Length || words.Length < parameters.Count(parameter => !parameter.IsOptional))
            return null;

        List<object?> values = [service];
        foreach (var (index, parameter) in parameters.Index())
        {
            if (index >= words.Length)
                values.Add(parameter.DefaultValue);
            else if (Read(service, words[index], parameter.ParameterType) is { } value)
                values.Add(value);
            else
                return parameter.ParameterType == typeof(Account) ? $"Nobody is called {words[index]}." : null;
        }

        try
        {
            return service.Db.InTransaction(() =>
                (string?)known.Method.Invoke(null, BindingFlags.DoNotWrapExceptions, null, [.. values], null)
            );
        }
        catch (Refusal refusal)
        {
            return refusal.Message;
        }
    }

    [ServiceCommand("lists the orders")]
    private static string Help(LocalService service) =>
        string.Join(
            '\n',
            from order in Known.OrderBy(order => order.Key, StringComparer.Ordinal)
            let words = order
                .Value.Method.GetParameters()
                .Skip(1)
                .Select(word => word.IsOptional ? $" [{word.Name}]" : $" {word.Name}")
            select $"{order.Key + string.Concat(words).ToUpperInvariant(), -24} {order.Value.Mark.Help}"
        );

    private static object? Read(LocalService service, string word, Type type)
    {
        if (type == typeof(Account))
            return Account.FindByNickname(service.Db, word);
        try
        {
            return TypeDescriptor.GetConverter(type).ConvertFromInvariantString(word);
        }
        catch (Exception failure) when (failure is ArgumentException or FormatException)
        {
            return null;
        }
    }
}
